import { requiredUnits } from '#chains/sending/requiredUnits.ts'
import { chainNodes } from '#config/deployment/chainNodes.ts'
import { isValidAlgorandAddress } from '#core/chains/algorand/algorandAddress.ts'
import { asUnits } from '#lib/amounts/asUnits.ts'
import { asList, asRecord, asText } from '#lib/asValue.ts'
import type { Fetch } from '#lib/http/serviceFetch.ts'

import { algodFind, algodGet, toBigInt } from './algodGet.ts'

export const ALGO = { symbol: 'ALGO', decimals: 6 }
/** microALGO that every account keeps, and what each asset adds to that. */
export const ALGORAND_BASE_MIN_BALANCE = 100_000n
export const ALGORAND_ASA_MIN_BALANCE = 100_000n

/** Amounts in microALGO, and in base units of each asset. */
export interface AlgorandAccount {
  readonly address: string
  readonly amount: bigint
  readonly minBalance: bigint
  readonly holdings: readonly { assetId: bigint; amount: bigint; frozen: boolean }[]
  /** Whose key signs for it, once it was rekeyed. */
  readonly authAddr: string | null
}

export async function getAlgorandAccount(address: string, fetch?: Fetch): Promise<AlgorandAccount> {
  const account = await algodGet(chainNodes.algorand.nodes, accountPath(address), fetch)
  return {
    address,
    amount: requiredUnits(account['amount'], 'Algorand'),
    minBalance: asUnits(account['min-balance']) ?? ALGORAND_BASE_MIN_BALANCE,
    holdings: asList(account['assets'])
      .map(asRecord)
      .map((held) => ({
        assetId: toBigInt(held['asset-id']),
        amount: toBigInt(held['amount']),
        frozen: held['is-frozen'] === true,
      })),
    authAddr: asText(account['auth-addr']) || null,
  }
}

/** Asset 0 is ALGO, which everyone takes. */
export async function isOptedIn(address: string, assetId: bigint, fetch?: Fetch): Promise<boolean> {
  if (assetId === 0n) return true
  return (
    (await algodFind(chainNodes.algorand.nodes, `${accountPath(address)}/assets/${assetId}`, fetch)) !== null
  )
}

/** The ids of the applications that an address has opted into; none where the nodes don't answer. */
export async function algorandAppOptIns(address: string, fetch?: Fetch): Promise<Set<bigint>> {
  const account = await algodGet(chainNodes.algorand.nodes, accountPath(address), fetch).catch(
    () => undefined,
  )
  return new Set(asList(account?.['apps-local-state']).map((app) => toBigInt(asRecord(app)['id'])))
}

export function algorandSpendable({ amount, minBalance }: AlgorandAccount, fee: bigint, extra = 0n): bigint {
  const left = amount - minBalance - fee - extra
  return left > 0n ? left : 0n
}

export function accountPath(address: string): string {
  if (!isValidAlgorandAddress(address)) throw new Error('Invalid Algorand address')
  return `/v2/accounts/${address.trim()}`
}
