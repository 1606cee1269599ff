import { keccak256 } from 'viem'

import { activeChain } from '#chains/activeChain.ts'
import type { IntentToken } from '#intents/core/intentTokens.ts'
import type { KeyringCalls } from '#keyring/protocol.ts'
import { bytesToBase58 } from '#lib/encoding/base58.ts'
import { hexToBytes } from '#lib/encoding/hex.ts'
import { UserError } from '#lib/UserError.ts'
import { quotePqOperation } from '#pq/account/examinePqOperation.ts'
import { loadPqAccount, type PqOwner } from '#pq/account/loadPqAccount.ts'
import { pqTransferCall } from '#pq/account/pqTransferCall.ts'
import { draftPqCalls } from '#pq/account/sendPqCalls.ts'
import { planVaultPayment } from '#pq/solana/sendFromPqSolana.ts'

import type { PqTransferChain } from './core/pqTransferChains.ts'
import { transferT as t } from './texts.ts'

interface Deposit {
  readonly from: PqTransferChain
  readonly fromAsset: IntentToken
  readonly amountRaw: bigint
}

/** The fee at most, on EVM networks. Rejects if the vault couldn't pay now: nobody should learn that once the order waits. */
export async function quoteDepositFee(
  {
    account,
    keyring,
  }: {
    account: PqOwner['account'] & { solanaAddress: string }
    keyring: Pick<KeyringCalls, 'pqAccountInfo' | 'pqSolanaInfo'>
  },
  { from, fromAsset: { contract }, amountRaw }: Deposit,
  mostFee?: bigint,
): Promise<bigint | undefined> {
  // Each order has a deposit address of its own, which nobody has used.
  const unused = keccak256(hexToBytes(account.evmAddress.slice(2)))
  if (from === 'solana') {
    const to = bytesToBase58(hexToBytes(unused.slice(2)))
    const info = await keyring.pqSolanaInfo(account.id, 0)
    await planVaultPayment(activeChain('solana'), info, { to, mint: contract ?? 'native', amountRaw })
  }
  if (from !== 'monad' && from !== 'ethereum') return undefined
  const state = await loadPqAccount({ account, keyring }, from)
  if (!state.contractsLive) throw new UserError(t('cantSend'))
  // Whether the rest covers the fee, the quote says. The form's own limit has some to spare for a price that rises since.
  if (contract === null && amountRaw > state.balance) throw new UserError(t('leavesNoFee'))
  if (contract !== null && state.balance + state.deposit === 0n)
    throw new UserError(t('noCoinForFee', activeChain(from).gasToken))
  const calls = [pqTransferCall(contract ?? 'native', unused.slice(0, 42), amountRaw)]
  const owner = { account, keyring, net: from, mostFee }
  return (await quotePqOperation(owner, draftPqCalls(calls))).most
}
