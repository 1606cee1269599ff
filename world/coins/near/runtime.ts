/*
 * Decides whether a decoded transaction is valid, and runs it against the ledger. `whyInvalid`
 * only reads; `execute` relies on it having found nothing just before. Fees come from fixed gas
 * amounts per action, and the result carries both the outcome and a summary for explorers.
 */
import type { Payment } from '#world/coins/book.ts'
import { Panic, reasonOf } from '#world/coins/journal.ts'
import { type Action, type Decoded, listedKey } from './decode.ts'
import { FIRST_NONCE, isImplicit, type Log, type NearLedger } from './ledger.ts'

/** Gas burns at this price, and is prepaid at the higher one. */
export const GAS_PRICE = 100_000_000n
export const PREPAID_GAS_PRICE = 1_000_000_000n
/**
 * At the burning price a plain action costs 4.5e19 yocto, or 0.000045 NEAR, and a call costs 3e20.
 */
const ACTION_GAS = 450_000_000_000n
const CALL_GAS = 3_000_000_000_000n
const NEW_ACCOUNT_GAS = 8_400_000_000_000n

export interface Executed extends Payment {
  /** What the last action returned. */
  value?: unknown
  method?: string
  deposit: bigint
  logs?: readonly Log[]
}

/** Why the network would not take a transaction, as `InvalidTxError` says it. */
export function whyInvalid(ledger: NearLedger, sent: Decoded): unknown {
  const { signerId: signer_id, nonce } = sent
  const key = ledger.keys(signer_id)[listedKey(sent.publicKey)]
  // The order decides which reason is told: a missing signer has no keys either, so its existence
  // is tested before the key.
  if (!sent.isSigned) return 'InvalidSignature'
  if (!ledger.exists(signer_id)) return { SignerDoesNotExist: { signer_id } }
  if (!key) return { InvalidAccessKeyError: { AccessKeyNotFound: { account_id: signer_id } } }
  if (nonce <= key.nonce) return { InvalidNonce: { tx_nonce: Number(nonce), ak_nonce: Number(key.nonce) } }
  // The balance must cover the gas at the prepaid price, not only what burns. A transfer to an
  // existing account reserves 4.5e20 yocto on top of its deposit, ten times its fee.
  const prepaid = sum(sent, (action) => action.functionCall?.gas ?? burntGas(ledger, sent, action))
  const cost = sum(sent, depositOf) + prepaid * PREPAID_GAS_PRICE
  const balance = ledger.balance(signer_id)
  return cost > balance
    ? { NotEnoughBalance: { signer_id, balance: String(balance), cost: String(cost) } }
    : undefined
}

/** Runs a valid transaction. Nonce and fee are spent either way; the actions take effect together or not at all. */
export function execute(ledger: NearLedger, sent: Decoded): Executed {
  const { id, signerId: from, nonce, actions } = sent
  // Worked out before the actions run, since a transfer can create the receiver and so change what
  // `burntGas` says.
  const fee = sum(sent, (action) => burntGas(ledger, sent, action)) * GAS_PRICE
  // This and the fee stand outside `atomically`, so a failed transaction keeps its nonce spent and
  // cannot run again.
  ledger.setKey(from, listedKey(sent.publicKey), { nonce, permission: 'FullAccess' })
  ledger.credit(from, -fee)
  const told = { id, from, fee, ...summaryOf(sent) }
  // Throws away logs from earlier work, such as set-ups, which would otherwise show up in this
  // result.
  ledger.takeLogs()
  try {
    const value = ledger.atomically(() => actions.map((action) => apply(ledger, sent, action)).at(-1))
    return { ...told, value, logs: ledger.takeLogs() }
  } catch (error) {
    return { ...told, failed: `Smart contract panicked: ${reasonOf(error)}` }
  }
}

function apply(ledger: NearLedger, { signerId, receiverId }: Decoded, action: Action): unknown {
  const { transfer, functionCall: call, addKey, deleteKey } = action
  if (transfer) return ledger.transfer(signerId, receiverId, transfer.deposit)
  if (call) return ledger.call(signerId, receiverId, call.methodName, argsOf(call), call.deposit)
  const change = addKey ?? deleteKey
  // Keys can be changed only on the signer's own account. An action of any other kind ends here
  // too.
  if (!change || signerId !== receiverId) throw new Panic('ActorNoPermission')
  const key = listedKey(change.publicKey)
  const isThere = key in ledger.keys(signerId)
  if (addKey ? isThere : !isThere) throw new Panic(addKey ? 'AddKeyAlreadyExists' : 'DeleteKeyDoesNotExist')
  // For a deletion `addKey` is undefined, which tells `setKey` to remove the key.
  return ledger.setKey(signerId, key, addKey && { nonce: FIRST_NONCE, permission: 'FullAccess' })
}

/** What explorers show of it: the last action. */
function summaryOf(sent: Decoded) {
  const call = sent.actions.at(-1)?.functionCall
  const deposit = sum(sent, depositOf)
  const plain = { to: sent.receiverId, amount: deposit, deposit }
  if (!call) return plain
  const { receiver_id: to, amount = '' } = argsOf(call)
  // Covers `ft_transfer_call` too. The digits test keeps BigInt from throwing on other text.
  const isToken = call.methodName.startsWith('ft_transfer') && to && /^\d+$/.test(amount)
  // For a token transfer the recipient and token amount replace the contract and the attached
  // NEAR, while `deposit` still holds the NEAR of all actions.
  return {
    ...plain,
    method: call.methodName,
    ...(isToken && { to, amount: BigInt(amount), asset: sent.receiverId }),
  }
}

function burntGas(ledger: NearLedger, { receiverId }: Decoded, { functionCall }: Action): bigint {
  if (functionCall) return CALL_GAS
  // Only an implicit account can come into being through a transfer, which costs more gas.
  return isImplicit(receiverId) && !ledger.exists(receiverId) ? NEW_ACCOUNT_GAS : ACTION_GAS
}

const argsOf = ({ args }: { args: number[] }) =>
  JSON.parse(Buffer.from(args).toString() || '{}') as Record<string, string>
const depositOf = ({ transfer, functionCall }: Action) => (transfer ?? functionCall)?.deposit ?? 0n
const sum = ({ actions }: Decoded, of: (action: Action) => bigint) =>
  actions.reduce((all, one) => all + of(one), 0n)
