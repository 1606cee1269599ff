import { type TransactionReceipt, keccak256 } from 'viem'

import type { ChainDescriptor } from '#core/chains/chains.ts'
import { EvmTxRevertedError, UnconfirmedBroadcastError, withFate } from '#chains/errors.ts'
import { payOnce } from '#chains/payOnce.ts'
import type { WalletAccount } from '#keyring/core/walletAccount.ts'
import type { KeyringCalls } from '#keyring/protocol.ts'
import { displayNumber } from '#lib/amounts/displayNumber.ts'
import type { Hex } from '#lib/encoding/hex.ts'

import { type Broadcast, broadcastOnce } from './broadcastOnce.ts'
import { errorFirstLine } from '#chains/errorTexts.ts'
import { type EvmCall, type EvmTransaction, examineCall } from './examineCall.ts'
import { boundedWrite, forgetSent, recordSent, setOutcome } from './sentLedger.ts'
import { type NewSentTx, newPendingRecord } from './sentTransaction.ts'
import { RECEIPT_TIMEOUT_MS, receiptWithin } from './waitForReceipt.ts'
import { withAccountLock } from './withAccountLock.ts'

export interface SendCall {
  readonly chain: ChainDescriptor
  readonly account: Pick<WalletAccount, 'id' | 'evmAddress' | 'kind'>
  readonly call: EvmCall
  readonly keyring: Pick<KeyringCalls, 'signEvmTransaction'>
  /** What the user confirmed, such as the plan on screen: it is paid once, however often it is sent. */
  readonly intent?: object
  /** Puts the transaction where the pending strip and the history find it. */
  readonly record?: Pick<NewSentTx, 'symbol' | 'amountUi' | 'recipient' | 'usdAtSend' | 'passkeyAccount'>
  /** Takes the place of an earlier transaction: at most one of them gets into a block. */
  readonly nonce?: number
  /** Native coin that must be there beyond the fee's highest estimate, in percent of it. */
  readonly feeMarginPercent?: number
  /** Says in the feature's words that the contract would refuse; `reason` is in the contract's, or "". */
  readonly wouldRevert?: (reason: string) => string
  /** How long a broadcast transaction is waited for before it counts as unsure; two minutes by default. */
  readonly timeoutMs?: number
  /** From "broadcasting" on with the hash. */
  readonly onStep?: (step: SendStep, hash?: Hex) => void
}

export type SendStep = 'preparing' | 'signing' | 'broadcasting' | 'waiting'

/** What is not "done" has an error to throw to the screen: its `fate` is the same word. */
export type SendOutcome =
  /** It is in a block and did what it should. */
  | { readonly is: 'done'; readonly hash: Hex; readonly receipt: TransactionReceipt }
  /** Surely not sent: the money is where it was. */
  | { readonly is: 'unsent'; readonly error: Error }
  /** In a block without effect: only the fee is gone. */
  | {
      readonly is: 'reverted'
      readonly hash: Hex
      readonly receipt: TransactionReceipt
      readonly error: Error
    }
  /** It may have landed or may still land. Whoever gets this sends nothing again. */
  | { readonly is: 'unsure'; readonly hash: Hex; readonly nonce: number; readonly error: Error }

/** The one pipeline of a transaction: checked, signed, written down, broadcast once and followed. Never throws. */
export function sendCall(request: SendCall): Promise<SendOutcome> {
  return payOnce(request.intent, () => run(request))
}

interface Sent extends Broadcast {
  readonly recordId: string | undefined
}

async function run(request: SendCall): Promise<SendOutcome> {
  const { chain, account } = request
  let sent: Sent
  try {
    sent = await withAccountLock(chain, account.evmAddress, () => signAndBroadcast(request))
  } catch (error) {
    return { is: 'unsent', error: withFate(error, 'unsent') }
  }
  return sent.verdict === 'absent'
    ? { is: 'unsent', error: withFate(sent.error, 'unsent') }
    : follow(request, sent)
}

/** Throws only while nothing has left the device. */
async function signAndBroadcast(request: SendCall): Promise<Sent> {
  const { chain, account, keyring } = request
  const from = account.evmAddress as Hex
  report(request, 'preparing')
  const transaction = await prepare(request, from)
  report(request, 'signing')
  const signed = await keyring.signEvmTransaction(account.id, transaction)
  const hash = keccak256(signed)
  const recordId = await writeDown(request, from, transaction, hash)
  report(request, 'broadcasting', hash)
  const broadcast = await broadcastOnce(chain, signed, { from, nonce: transaction.nonce })
  if (broadcast.verdict === 'absent' && recordId) await boundedWrite(forgetSent(recordId))
  return { ...broadcast, recordId }
}

async function prepare(request: SendCall, from: Hex): Promise<EvmTransaction> {
  const { chain, call, nonce, feeMarginPercent = 0, wouldRevert = defaultRefusal } = request
  const { transaction, fault, revert, balance, need } = await examineCall(chain, from, call, { nonce })
  const fee = need - (call.value ?? 0n)
  const wanted = need + (fee * BigInt(feeMarginPercent)) / 100n
  if (balance !== undefined && balance < wanted) throw new Error(notEnough(chain, wanted, balance))
  if (revert !== undefined) throw new Error(wouldRevert(revert))
  if (!transaction) throw fault
  return transaction
}

function defaultRefusal(reason: string): string {
  return `Transaction simulation failed${reason && `: ${reason}`}`
}

function notEnough({ gasToken: { symbol, decimals } }: ChainDescriptor, need: bigint, have: bigint): string {
  const text = (amount: bigint) => displayNumber(amount, decimals).toFixed(5)
  return `Not enough ${symbol} for gas. Need ~${text(need)} ${symbol}, have ${text(have)}.`
}

async function writeDown(
  { chain, account, record }: SendCall,
  from: Hex,
  tx: EvmTransaction,
  hash: Hex,
): Promise<string | undefined> {
  const written =
    record &&
    newPendingRecord({
      ...record,
      chainId: chain.id,
      evmChainId: tx.chainId,
      accountId: account.id,
      accountKind: account.kind,
      from,
      tx,
      hash,
      at: Date.now(),
    })
  if (written) await boundedWrite(recordSent(written))
  return written?.id
}

/** After a broadcast that nobody took, a landed transaction shows itself soon or not at all. */
const UNCONFIRMED_WAIT_MS = 30_000

async function follow(request: SendCall, sent: Sent): Promise<SendOutcome> {
  const { chain, timeoutMs = RECEIPT_TIMEOUT_MS } = request
  const { hash, nonce, recordId, verdict, error } = sent
  report(request, 'waiting', hash)
  const wait = verdict === 'sent' ? timeoutMs : Math.min(timeoutMs, UNCONFIRMED_WAIT_MS)
  const receipt = await receiptWithin(chain, hash, wait)
  if (!receipt) {
    const detail = error === undefined ? undefined : errorFirstLine(error, 120)
    return { is: 'unsure', hash, nonce, error: new UnconfirmedBroadcastError(hash, detail) }
  }
  const { status, gasUsed, effectiveGasPrice } = receipt
  if (recordId) {
    const settled = setOutcome(recordId, {
      state: status === 'success' ? 'confirmed' : 'failed',
      hash,
      kind: 'original',
      at: Date.now(),
      ...(effectiveGasPrice && { feeWei: String(gasUsed * effectiveGasPrice) }),
    })
    // The pending strip finds the outcome by itself when this write is lost.
    settled.catch(() => undefined)
  }
  return status === 'success'
    ? { is: 'done', hash, receipt }
    : { is: 'reverted', hash, receipt, error: new EvmTxRevertedError(hash) }
}

/** A screen that breaks must not turn a payment on its way into a failed one. */
function report({ onStep }: SendCall, step: SendStep, hash?: Hex): void {
  try {
    onStep?.(step, hash)
  } catch (error) {
    console.error(error)
  }
}
