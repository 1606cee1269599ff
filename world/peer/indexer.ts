// Peer's GraphQL indexer, as far as its client asks: every field of a row is answered, whichever were named.

import { FAUCET } from '#world/evm/places.ts'

import type { Book, Deposit, Intent, Payin } from './book.ts'
import { ESCROW } from './places.ts'

const STATUSES = ['SIGNALED', 'FULFILLED', 'MANUALLY_RELEASED', 'PRUNED']

type Row = Record<string, unknown>
type Where = Record<string, { _eq?: unknown; _ilike?: string; _in?: readonly unknown[] }>

export interface Question {
  query: string
  variables: {
    where?: Where
    depositor?: string
    ids?: string[]
    depositIds?: string[]
    offset?: number
    limit?: number
  }
}

export function answer({ query, variables }: Question, book: Book, nowS: number): Row {
  const { deposits, intents, payins } = book
  const { depositor, ids, depositIds, offset = 0, limit = Infinity } = variables
  const where: Where = {
    ...variables.where,
    ...(depositor !== undefined && { depositor: { _ilike: depositor } }),
    ...(ids && { id: { _in: ids } }),
    ...(depositIds && { depositId: { _in: depositIds } }),
  }
  const tables: Record<string, Row[]> = {
    Deposit: deposits.map(depositRow),
    DepositPaymentMethod: deposits.map(methodRow),
    MethodCurrency: deposits.map(currencyRow),
    Intent: deposits.flatMap((deposit) =>
      intents
        .filter(({ depositId }) => depositId === deposit.id)
        .map((intent) => intentRow(intent, deposit, nowS)),
    ),
    DepositFundActivity: deposits.flatMap((deposit) =>
      payins.filter(({ depositId }) => depositId === deposit.id).map((payin) => payinRow(payin, deposit)),
    ),
  }
  return Object.fromEntries(
    Object.entries(tables)
      .filter(([name]) => new RegExp(`\\s${name}\\(`).test(query))
      .map(([name, rows]) => [name, rows.filter((row) => fits(row, where)).slice(offset, offset + limit)]),
  )
}

function fits(row: Row, where: Where): boolean {
  return Object.entries(where).every(([field, { _eq, _ilike, _in = [_eq ?? _ilike] }]) =>
    _in.some((wanted) => String(wanted).toLowerCase() === String(row[field]).toLowerCase()),
  )
}

const idOf = ({ id }: Deposit) => `${ESCROW.toLowerCase()}_${id}`

const depositRow = (deposit: Deposit): Row => ({
  id: idOf(deposit),
  chainId: 8453,
  escrowAddress: ESCROW,
  depositId: String(deposit.id),
  depositor: deposit.depositor,
  token: deposit.token,
  status: deposit.remaining + deposit.outstanding > 0n ? 'ACTIVE' : 'CLOSED',
  remainingDeposits: String(deposit.remaining),
  outstandingIntentAmount: String(deposit.outstanding),
  totalAmountTaken: String(deposit.taken),
  totalWithdrawn: String(deposit.withdrawn),
  timestamp: String(deposit.createdAt),
  updatedAt: String(deposit.updatedAt),
})

const methodRow = (deposit: Deposit): Row => ({
  depositId: idOf(deposit),
  paymentMethodHash: deposit.method,
  payeeDetailsHash: deposit.payee,
  active: true,
})

const currencyRow = (deposit: Deposit): Row => ({
  depositId: idOf(deposit),
  paymentMethodHash: deposit.method,
  currencyCode: deposit.currency,
  minConversionRate: String(deposit.fixedRate || 1n),
  ...(deposit.fixedRate === 0n && { kind: 'oracle_chainlink', spreadBps: 0 }),
})

const intentRow = (intent: Intent, deposit: Deposit, nowS: number): Row => ({
  intentHash: intent.hash,
  depositId: idOf(deposit),
  owner: FAUCET,
  amount: String(intent.amount),
  paymentMethodHash: deposit.method,
  fiatCurrency: deposit.currency,
  conversionRate: String(intent.rate),
  status: STATUSES[intent.status],
  isExpired: intent.status === 0 && intent.expiresAt <= nowS,
  signalTimestamp: String(intent.signaledAt),
  expiryTime: String(intent.expiresAt),
  fulfillTimestamp: intent.settledAt > 0n ? String(intent.settledAt) : null,
})

const payinRow = ({ id, txHash }: Payin, deposit: Deposit): Row => ({
  id,
  depositId: idOf(deposit),
  depositor: deposit.depositor,
  txHash,
})
