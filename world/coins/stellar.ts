/*
 * Plays a Horizon server over a book of payments in lumens. Reads are answered from the book by
 * path; a posted envelope goes through submit, which decodes it, checks the signature, has judge
 * pick result codes, and lands the payment through the book. A transaction code refuses without a
 * trace, while an operation code lands as a failed payment. Two maps hold sequence numbers: one
 * moves when an envelope is taken, the other when its ledger closes.
 */
import { randomBytes } from 'node:crypto'

import type { FeeBumpTransaction, Transaction } from '@stellar/stellar-base'
import { formatUnits, parseUnits } from 'viem'

import type { Chain } from '#world/chain.ts'
import type { Clock } from '#world/clock.ts'
import { bookChain, createBook, FAUCET, type Book, type Landed } from './book.ts'

/** An account has to keep this much. */
const RESERVE = 10_000_000n
const FEE = 100n
const FRIENDBOT = 'GAIH3ULLFQ4DGSECF2AR555KZ4KNDGEKN4AFI4SU2M7B43MGK3QJZNSR'

const stroops = (text: string) => parseUnits(text, 7)
/**
 * Pads to the seven places that Horizon writes: 15,000,000 becomes 1.5000000 and 10,000,000
 * becomes 1.0000000.
 */
const lumens = (amount: bigint) => {
  const [whole, part = ''] = formatUnits(amount, 7).split('.')
  return `${whole}.${part.padEnd(7, '0')}`
}

/** Horizon, the server that wallets ask. */
export function stellarChain(clock: Clock): Chain {
  const book = createBook(clock, 5_000, 56_000_000)
  /** The last number of each account by what the node has taken, and by its last ledger, which is all that it tells. */
  const [sequences, told] = [new Map<string, bigint>(), new Map<string, bigint>()]
  // Accounts that have sent nothing share this start, so their first transaction must carry a
  // number one higher.
  const sequence = (account: string, by = sequences) => by.get(account) ?? 240_518_168_576_000_000n
  const account = (id: string) => ({
    id,
    account_id: id,
    sequence: sequence(id, told).toString(),
    subentry_count: 0,
    balances: [{ balance: lumens(book.balance(id)), asset_type: 'native' }],
  })

  const submit = async (envelope: string): Promise<Response | undefined> => {
    const { Keypair, Networks, TransactionBuilder } = await import('@stellar/stellar-base')
    let sent: Transaction | FeeBumpTransaction
    try {
      sent = TransactionBuilder.fromXDR(envelope, Networks.PUBLIC)
    } catch {
      return problem(400, 'Transaction Malformed', { envelope_xdr: envelope })
    }
    // The wallet's payments are plain transactions; fees that others pay are not kept here.
    if (!('source' in sent)) return problem(400, 'Transaction Malformed', { envelope_xdr: envelope })
    const hash = sent.hash()
    const signer = Keypair.fromPublicKey(sent.source)
    // The hash covers the network's passphrase, so an envelope signed for another network fails
    // here too.
    const signed = sent.signatures.some((one) => signer.verify(hash, one.signature()))
    const payment = paymentIn(sent)
    if (!payment) return undefined
    const codes: Codes | undefined = signed
      ? judge(book, sent, payment, sequence(sent.source))
      : { transaction: 'tx_bad_auth' }
    const refusal =
      codes && problem(400, 'Transaction Failed', { envelope_xdr: envelope, result_codes: codes })
    // An operation fails only in a ledger, where it takes the fee and the sequence number.
    const failed = codes?.operations?.[0]
    // Nothing is recorded yet, so the sender can try again with the same sequence number.
    if (refusal && !failed) return refusal
    const id = hash.toString('hex')
    const { source, fee, memo } = sent
    // Moves at once, so that a second envelope sent before the ledger closes is judged against the
    // new number; told waits for the ledger.
    sequences.set(source, BigInt(sent.sequence))
    const { destination, amount } = payment
    const text = memo.value === null ? {} : { memo: String(memo.value) }
    const moved = { id, from: source, to: destination, amount, fee: BigInt(fee) }
    book.take(() => {
      told.set(source, BigInt(sent.sequence))
      // A failed payment lands with its reason, which keeps it out of the payments list.
      book.land({ ...moved, ...text, ...(failed && { failed }) })
    })
    // It answers when a ledger has the payment, or not in time.
    if (!book.find(id)) return problem(504, 'Timeout')
    // An operation that failed has landed by now and still answers with status 400.
    return (
      refusal ??
      Response.json({ id, hash: id, ledger: book.height(), successful: true, envelope_xdr: envelope })
    )
  }

  return bookChain(book, {
    title: 'Stellar',
    symbol: 'XLM',
    decimals: 7,
    newId: () => randomBytes(32).toString('hex'),
    answer: ({ method, path, query, body }) => {
      // /accounts/ID/payments splits into an empty part, accounts, the ID and payments.
      const [, kind, id = '', what] = path.split('/')
      if (method === 'POST' && path === '/transactions')
        return submit(new URLSearchParams(body).get('tx') ?? '')
      if (!kind) return Response.json({ history_latest_ledger_closed_at: new Date(book.now()).toISOString() })
      if (kind === 'transactions') {
        const found = book.find(id)
        return found
          ? Response.json({ hash: id, successful: !found.failed })
          : problem(404, 'Resource Missing')
      }
      if (kind === 'fee_stats')
        return Response.json({ last_ledger: String(book.height()), last_ledger_base_fee: '100' })
      if (kind !== 'accounts' || !id) return undefined
      if (!book.exists(id)) return problem(404, 'Resource Missing')
      if (what === undefined) return Response.json(account(id))
      if (what !== 'payments') return undefined
      const payments = book
        .of(id)
        .filter(({ failed }) => !failed)
        .map((one) => record(one, book.landed))
      // The list is newest first as it comes; map made a new array, so reversing it leaves the
      // book alone.
      if (query.get('order') !== 'desc') payments.reverse()
      return Response.json({ _embedded: { records: payments.slice(0, Number(query.get('limit') ?? 10)) } })
    },
  })
}

const problem = (status: number, title: string, extras?: object) =>
  Response.json({ type: 'https://stellar.org/horizon-errors', title, status, extras }, { status })

interface Codes {
  transaction: string
  operations?: string[]
}

/**
 * The order decides the code when several faults meet. Transaction codes come first and operation
 * codes last, because submit lets the latter take the fee and sequence number, which presumes a
 * known source, the right number and a payable fee.
 */
function judge(book: Book, sent: Transaction, payment: Sent, last: bigint): Codes | undefined {
  const failed = (code: string) => ({ transaction: 'tx_failed', operations: [code] })
  const balance = book.balance(sent.source)
  if (!book.exists(sent.source)) return { transaction: 'tx_no_source_account' }
  if (BigInt(sent.sequence) !== last + 1n) return { transaction: 'tx_bad_seq' }
  if (BigInt(sent.fee) < FEE) return { transaction: 'tx_insufficient_fee' }
  // maxTime is in seconds, and 0 or none means no limit.
  const until = Number(sent.timeBounds?.maxTime ?? 0)
  if (until > 0 && until * 1_000 < book.now()) return { transaction: 'tx_too_late' }
  if (BigInt(sent.fee) > balance) return { transaction: 'tx_insufficient_balance' }
  const { destination, amount, creates } = payment
  if (!creates && !book.exists(destination)) return failed('op_no_destination')
  if (creates && book.exists(destination)) return failed('op_already_exists')
  if (creates && amount < RESERVE) return failed('op_low_reserve')
  // With 50,000,000 stroops and a fee of 100, up to 39,999,900 can go: the sender has to keep
  // RESERVE.
  return amount + BigInt(sent.fee) + RESERVE > balance ? failed('op_underfunded') : undefined
}

interface Sent {
  destination: string
  amount: bigint
  creates: boolean
}

/** Only payments of lumens are kept here. */
function paymentIn({ operations }: Transaction): Sent | undefined {
  const [only] = operations
  // One operation per transaction, as submit lands one payment and reads one result code.
  if (operations.length !== 1) return undefined
  if (only?.type === 'payment' && only.asset.isNative())
    return { destination: only.destination, amount: stroops(only.amount), creates: false }
  if (only?.type === 'createAccount')
    return { destination: only.destination, amount: stroops(only.startingBalance), creates: true }
  return undefined
}

/** The payment that made an account is told in other words than those that follow. */
function record(one: Landed, landed: readonly Landed[]): object {
  const from = one.from === FAUCET ? FRIENDBOT : one.from
  const common = {
    transaction_hash: one.id,
    transaction_successful: true,
    created_at: new Date(one.atMs).toISOString(),
    source_account: from,
  }
  // The payment to this account nearest the end of the list is taken as the one that made it. The
  // match is by identity, so one must be the very object in landed; a copy would be told as a
  // plain payment.
  const first = landed.findLast(({ to }) => to === one.to)
  return first === one
    ? {
        ...common,
        type: 'create_account',
        funder: from,
        account: one.to,
        starting_balance: lumens(one.amount),
      }
    : { ...common, type: 'payment', from, to: one.to, amount: lumens(one.amount), asset_type: 'native' }
}
