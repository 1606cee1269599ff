import type { ChainDescriptor } from '#core/chains/chains.ts'
import { solanaRpc } from '#chains/solana/solanaRpc.ts'
import { asList, asRecord } from '#lib/asValue.ts'
import { base64ToBytes } from '#lib/encoding/base64.ts'

import type { SolanaAccount } from './core/review/accountLayouts.ts'

const BATCH = 100

/** The accounts in the order asked, undefined for those that don't exist. `withoutData` reads owners and lamports only. */
export async function getAccountsBatched(
  chain: Pick<ChainDescriptor, 'rpcs'>,
  addresses: readonly string[],
  { withoutData = false } = {},
): Promise<(SolanaAccount | undefined)[]> {
  const view = {
    encoding: 'base64',
    commitment: 'confirmed',
    ...(withoutData && { dataSlice: { offset: 0, length: 0 } }),
  }
  const accounts: (SolanaAccount | undefined)[] = []
  for (let at = 0; at < addresses.length; at += BATCH) {
    const batch = addresses.slice(at, at + BATCH)
    const { value } = asRecord(await solanaRpc(chain.rpcs, 'getMultipleAccounts', [batch, view]))
    if (asList(value).length !== batch.length) throw new Error('getMultipleAccounts returned a short answer')
    accounts.push(...asList(value).map(readAccount))
  }
  return accounts
}

/** Only null means "no such account": anything else that is no account throws. */
export function readAccount(value: unknown): SolanaAccount | undefined {
  if (value === null) return undefined
  const { lamports, owner, data } = asRecord(value)
  const [base64] = asList(data)
  if (typeof lamports !== 'number' || lamports < 0 || typeof owner !== 'string' || typeof base64 !== 'string')
    throw new TypeError('The node returned a malformed account')
  return { lamports: BigInt(lamports), owner, data: base64ToBytes(base64) }
}
