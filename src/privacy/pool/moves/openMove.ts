// The service's chain gives no receipts: only the account's nonce tells that a transaction went through. So a move is
// written down before its broadcast, and while it may still go through nothing else is signed there.

import { DROPPED_AFTER_MS } from '#chains/evm/pendingOutcome.ts'
import type { DizedoruNetwork } from '#config/deployment/dizedoru.ts'
import { privacyKeys } from '#config/storageKeys/privacy.ts'
import { isRecord } from '#lib/isRecord.ts'
import { recordList } from '#lib/recordList.ts'
import { UserError } from '#lib/UserError.ts'
import { dizedoruRpc, parseQuantity } from '#privacy/pool/service/dizedoruRpc.ts'
import { poolT as t } from '#privacy/pool/texts.ts'

interface OpenMove {
  readonly hash: string
  readonly nonce: number
  readonly atMs: number
}

const openOf = ({ virtualChainId }: DizedoruNetwork, owner: string) =>
  recordList<OpenMove>({
    key: `${privacyKeys.dizedoruOpen}${virtualChainId}:${owner.toLowerCase()}`,
    keep: 10,
    idOf: ({ hash }) => hash,
    isItem: (item): item is OpenMove => isRecord(item) && typeof item['nonce'] === 'number',
  })

/** How many transactions the service has taken from the account. */
export async function virtualNonce(network: DizedoruNetwork, owner: string): Promise<number> {
  return Number(parseQuantity(await dizedoruRpc(network, 'eth_getTransactionCount', [owner, 'pending'])))
}

/**
 * One that was never answered leaves its place to the next after five minutes, so that only one of them can go through.
 * Throws before that, and once when it turns out to have gone through.
 */
export async function nextVirtualNonce(network: DizedoruNetwork, owner: string): Promise<number> {
  const open = openOf(network, owner)
  const [nonce, earlier] = await Promise.all([virtualNonce(network, owner), open.read()])
  if (earlier.length === 0) return nonce
  if (earlier.some((one) => one.nonce < nonce)) {
    await open.change((all) => all.filter((one) => one.nonce >= nonce))
    throw new UserError(t('moveLanded'), { code: 'earlier-landed' })
  }
  if (earlier.some(({ atMs }) => Math.abs(Date.now() - atMs) < DROPPED_AFTER_MS))
    throw new UserError(t('moveOpen'), { code: 'earlier-open' })
  return nonce
}

export const noteOpenMove = (network: DizedoruNetwork, owner: string, hash: string, nonce: number) =>
  openOf(network, owner).add({ hash, nonce, atMs: Date.now() })

/** Whatever else had its place can't go through any more either. */
export const forgetOpenMove = (network: DizedoruNetwork, owner: string, nonce: number): Promise<unknown> =>
  openOf(network, owner)
    .change((all) => all.filter((one) => one.nonce !== nonce))
    .catch(console.error)
