import { agreedDecimals, assertDecimals } from '#chains/agreedDecimals.ts'
import { onlyFrom } from '#chains/onlyFrom.ts'
import { isBuiltInNearToken, type NearToken } from '#core/chains/near/nearTokens.ts'
import { isDecimals } from '#lib/amounts/isDecimals.ts'
import { asRecord, asText } from '#lib/asValue.ts'
import { cleanTokenText } from '#lib/format/cleanTokenText.ts'
import type { Fetch } from '#lib/http/serviceFetch.ts'

import { NEAR_RPCS } from './nearRpc.ts'
import { nearViewCall } from './nearViewCall.ts'

export interface NearTokenMeta {
  readonly symbol: string
  readonly name: string
  readonly decimals: number
  /** Whatever the contract says: check it before showing it. */
  readonly icon: string | undefined
}

const lookups = new Map<string, Promise<NearTokenMeta>>()

/** A token's metadata with cleaned texts, read once per page. Throws for a contract that is no token. */
export function nearTokenMeta(contractId: string, fetch?: Fetch): Promise<NearTokenMeta> {
  let lookup = lookups.get(contractId)
  if (!lookup) {
    lookup = getNearFtMetadata(contractId, fetch)
    lookups.set(contractId, lookup)
    lookup.catch(() => lookups.delete(contractId))
  }
  return lookup
}

/** Before a payment: throws unless the nodes agree on the token's decimals. */
export async function assertNearDecimals(token: NearToken, fetch?: Fetch): Promise<void> {
  const { contractId } = token
  if (isBuiltInNearToken(contractId)) return
  const told = agreedDecimals(
    { rpcs: NEAR_RPCS },
    token.symbol,
    async ({ rpcs }) => (await getNearFtMetadata(contractId, onlyFrom(rpcs, fetch))).decimals,
  )
  await assertDecimals(token, told).catch((error: unknown) => {
    // The next look at the balances reads it anew.
    lookups.delete(contractId)
    throw error
  })
}

/** NEP-148. */
export async function getNearFtMetadata(contractId: string, fetch?: Fetch): Promise<NearTokenMeta> {
  const metadata = asRecord(await nearViewCall(contractId, 'ft_metadata', {}, fetch))
  const { decimals } = metadata
  if (!isDecimals(decimals)) throw new TypeError(`${contractId} reports invalid decimals`)
  const symbol = cleanTokenText(metadata['symbol'], 16) || '?'
  const name = cleanTokenText(metadata['name'], 40) || symbol
  return { symbol, name, decimals, icon: asText(metadata['icon']) || undefined }
}
