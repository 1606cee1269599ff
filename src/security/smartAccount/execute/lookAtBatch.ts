// The contract has no event for a batch: its nonce and the calldata of a transaction tell what became of one.

import { getBlock, getCode, getTransaction } from 'viem/actions'

import { activeChain } from '#chains/activeChain.ts'
import { sureEnd } from '#chains/agreed.ts'
import { evmClient } from '#chains/evm/evmClient.ts'
import { readReceipt } from '#chains/evm/readReceipt.ts'
import type { ChainDescriptor } from '#core/chains/chains.ts'
import type { Hex } from '#lib/encoding/hex.ts'
import { readHead, readPasskeyNonce } from '#security/smartAccount/accountReads.ts'
import { isPasskeyDelegated } from '#security/smartAccount/passkeyDelegation.ts'

import { type SignedBatch, signedBatches } from './signedBatches.ts'

export type BatchFate =
  /** "used": its nonce is gone or can't be seen any more, and no transaction was found that says by which batch. */
  | { readonly is: 'open' | 'expired' | 'used' | 'unreadable' }
  /** "displaced": another batch of this device took the nonce. After "reverted" the signature is still good. */
  | { readonly is: 'landed' | 'displaced' | 'reverted'; readonly hash: Hex }

/** `named` is the transaction that the relay says it sent: a hint, never proof. Never throws. */
export async function lookAtBatch(batch: SignedBatch, named?: Hex): Promise<BatchFate> {
  const chain = activeChain('monad')
  const look = (from: ChainDescriptor) => lookOn(from, batch, named)
  try {
    const fate = await look(chain)
    return fate.is === 'expired' ? await sureEnd(fate, chain, look) : fate
  } catch {
    return { is: 'unreadable' }
  }
}

async function lookOn(chain: ChainDescriptor, batch: SignedBatch, named?: Hex): Promise<BatchFate> {
  const hinted = named && (await fateIn(chain, named, batch).catch(() => undefined))
  const head = await readHead(evmClient(chain))
  // No node's word that the time is over counts before our own clock says so, too.
  const { deadline = 0n } = batch
  const isOver = head.time > deadline && Date.now() > Number(deadline) * 1000
  // At that very block: a lagging node must not pair a late time with an early nonce.
  const nonce = await nonceAt(chain, batch.account, head.block)
  // The delegation was undone, and the nonce is out of sight. It can come back, but only as version 2.
  if (nonce === undefined) return hinted?.is === 'landed' ? hinted : { is: isOver ? 'used' : 'open' }
  if (nonce > batch.nonce) return hinted?.is === 'landed' ? hinted : search(chain, batch, head.block)
  if (hinted?.is === 'reverted') return hinted
  return { is: batch.deadline !== undefined && isOver ? 'expired' : 'open' }
}

/** `undefined` when the account doesn't run the contract at that block. */
function nonceAt(chain: ChainDescriptor, address: Hex, blockNumber: bigint): Promise<bigint | undefined> {
  const client = evmClient(chain)
  return readPasskeyNonce(address, blockNumber, client).catch(async (error: unknown) => {
    if (isPasskeyDelegated(await getCode(client, { address, blockNumber }))) throw error
    return undefined
  })
}

async function fateIn(chain: ChainDescriptor, hash: Hex, batch: SignedBatch): Promise<BatchFate | undefined> {
  if (!carries(await getTransaction(evmClient(chain), { hash }), batch)) return undefined
  return { is: (await succeeded(chain, hash)) ? 'landed' : 'reverted', hash }
}

async function search(chain: ChainDescriptor, batch: SignedBatch, head: bigint): Promise<BatchFate> {
  try {
    const stored = await signedBatches(batch.account).read()
    const rivals = stored.filter(({ nonce }) => nonce === batch.nonce)
    const blockNumber = await blockThatUsed(chain, batch, head)
    const { transactions } = await getBlock(evmClient(chain), { blockNumber, includeTransactions: true })
    for (const transaction of transactions) {
      const found = [batch, ...rivals].find((one) => carries(transaction, one))
      if (found && (await succeeded(chain, transaction.hash)))
        return { is: isSamePayment(found, batch) ? 'landed' : 'displaced', hash: transaction.hash }
    }
  } catch {
    // Nodes keep old state only for a while.
  }
  return { is: 'used' }
}

/** Bisects for the first block after which the account's nonce is past the batch's. */
async function blockThatUsed(
  chain: ChainDescriptor,
  { account, nonce, sinceBlock }: SignedBatch,
  head: bigint,
): Promise<bigint> {
  let [before, after] = [sinceBlock ?? head, head]
  while (after - before > 1n) {
    const middle = (before + after) / 2n
    if ((await readPasskeyNonce(account, middle, evmClient(chain))) > nonce) after = middle
    else before = middle
  }
  return after
}

const isSamePayment = (found: SignedBatch, batch: SignedBatch) =>
  found === batch || (batch.callDigest !== undefined && found.callDigest === batch.callDigest)
const carries = ({ input }: { input: Hex }, { r }: SignedBatch) => input.toLowerCase().includes(r.slice(2))
const succeeded = async (chain: ChainDescriptor, hash: Hex) => (await readReceipt(chain, hash)).hadEffect
