// What became of a signed batch. The contract's interface has no event for it, so its nonce says whether it can still
// run, and the calldata of a transaction whose batch it was.

import { getBlock, getCode, getTransaction } from 'viem/actions'

import { activeChain } from '#chains/activeChain.ts'
import { readReceipt } from '#chains/evm/readReceipt.ts'
import type { Hex } from '#lib/encoding/hex.ts'
import { monadClient, readHead, readPasskeyNonce } from '#security/smartAccount/accountReads.ts'
import { isPasskeyDelegated } from '#security/smartAccount/passkeyDelegation.ts'

import { type SignedBatch, signedBatches } from './signedBatches.ts'

export type BatchFate =
  /** "used": its nonce is gone or can't be seen any more, and no transaction was found that says by which batch. */
  | { readonly is: 'open' | 'expired' | 'used' | 'unreadable' }
  /** "displaced": another batch of this device took the nonce. After "reverted" the signature is still good. */
  | { readonly is: 'landed' | 'displaced' | 'reverted'; readonly hash: Hex }

/** `named` is the transaction that the relay says it sent: a hint, never proof. Never throws. */
export async function lookAtBatch(batch: SignedBatch, named?: Hex): Promise<BatchFate> {
  try {
    const hinted = named && (await fateIn(named, batch).catch(() => undefined))
    const head = await readHead()
    // At that very block: a lagging node must not pair a late time with an early nonce.
    const nonce = await nonceAt(batch.account, head.block)
    // The delegation was undone, and the nonce is out of sight. It can come back, but only as version 2.
    if (nonce === undefined)
      return hinted?.is === 'landed' ? hinted : { is: head.time > (batch.deadline ?? 0n) ? 'used' : 'open' }
    if (nonce > batch.nonce) return hinted?.is === 'landed' ? hinted : await search(batch, head.block)
    if (hinted?.is === 'reverted') return hinted
    return { is: batch.deadline !== undefined && head.time > batch.deadline ? 'expired' : 'open' }
  } catch {
    return { is: 'unreadable' }
  }
}

/** `undefined` when the account doesn't run the contract at that block. */
function nonceAt(address: Hex, blockNumber: bigint): Promise<bigint | undefined> {
  return readPasskeyNonce(address, blockNumber).catch(async (error: unknown) => {
    if (isPasskeyDelegated(await getCode(monadClient(), { address, blockNumber }))) throw error
    return undefined
  })
}

async function fateIn(hash: Hex, batch: SignedBatch): Promise<BatchFate | undefined> {
  if (!carries(await getTransaction(monadClient(), { hash }), batch)) return undefined
  return { is: (await succeeded(hash)) ? 'landed' : 'reverted', hash }
}

async function search(batch: SignedBatch, head: bigint): Promise<BatchFate> {
  try {
    const stored = await signedBatches(batch.account).read()
    const rivals = stored.filter(({ nonce }) => nonce === batch.nonce)
    const blockNumber = await blockThatUsed(batch, head)
    const { transactions } = await getBlock(monadClient(), { blockNumber, includeTransactions: true })
    for (const transaction of transactions) {
      const found = [batch, ...rivals].find((one) => carries(transaction, one))
      if (found && (await succeeded(transaction.hash)))
        return { is: found === batch ? 'landed' : 'displaced', hash: transaction.hash }
    }
  } catch {
    // Nodes keep old state only for a while.
  }
  return { is: 'used' }
}

/** Bisects for the first block after which the account's nonce is past the batch's. */
async function blockThatUsed({ account, nonce, sinceBlock }: SignedBatch, head: bigint): Promise<bigint> {
  let [before, after] = [sinceBlock ?? head, head]
  while (after - before > 1n) {
    const middle = (before + after) / 2n
    if ((await readPasskeyNonce(account, middle)) > nonce) after = middle
    else before = middle
  }
  return after
}

const carries = ({ input }: { input: Hex }, { r }: SignedBatch) => input.toLowerCase().includes(r.slice(2))
const succeeded = async (hash: Hex) => (await readReceipt(activeChain('monad'), hash)).hadEffect
