// How an account gets its quantum-safe key and loses its classic one. The keys change through `sendNearActions`.

import type { NearKeys } from '#core/chains/near/classifyNearKeys.ts'
import { pollUntil } from '#lib/poll.ts'

import { getNearAccessKeyList } from './nearAccountReads.ts'
import { type NearPayer, nearAddressOf, nearKeyStatus, nearWalletKeys } from './nearKeys.ts'

/** What makes the account safer next; nothing when there is nothing left, or no key of the wallet to do it with. */
export function nearKeyNextStep({
  mode,
}: Pick<NearKeys, 'mode'>): 'add-quantum' | 'remove-classic' | undefined {
  return ({ classic: 'add-quantum', both: 'remove-classic' } as const)[mode as 'classic' | 'both']
}

/** Whether the account has lost its classic key. */
export async function nearQuantumOnly(payer: NearPayer): Promise<boolean> {
  return (await nearKeyStatus(payer)).mode === 'quantum'
}

/** True once the account's key list shows the key, or no longer does; false when the time is up. */
export async function waitForNearKey(
  payer: NearPayer,
  key: string,
  isPresent: boolean,
  timeoutMs = 30_000,
): Promise<boolean> {
  const { quantumStr, quantumHandleStr } = await nearWalletKeys(payer)
  // Lists name an ML-DSA key by its handle.
  const listed = key === quantumStr ? quantumHandleStr : key
  const look = async () => {
    const keys = await getNearAccessKeyList(nearAddressOf(payer.account), payer.fetch)
    return keys.some(({ publicKey }) => publicKey === listed) === isPresent || undefined
  }
  return (await pollUntil(look, { everyMs: 1000, timeoutMs })) === true
}
