// What of an account's dollars is with Peer, whichever device made the orders. It asks Peer's index by itself: the client
// is half a megabyte, which nobody has to load who sells nothing.

import { endPayout, knownPayments, type Payment } from '#chains/payments.ts'
import { PEER_CONTRACTS, peerService } from '#config/deployment/ramps.ts'
import { asList, asRecord, asText } from '#lib/asValue.ts'
import { fetchJson } from '#lib/http/fetchJson.ts'
import type { Fetch } from '#lib/http/serviceFetch.ts'

export interface EscrowOrder {
  readonly id: string
  /** Dollars are in it. */
  readonly isOpen: boolean
  /** In base units. */
  readonly sold: bigint
  readonly returned: bigint
  /** Of the transactions that put something into it or took it back. */
  readonly hashes: readonly string[]
}

/** Kept over a reload. */
export const escrowOrdersKey = (owner: string) => ['cash-outs', owner] as const

const QUESTION = `query CashOuts($depositor: String!) {
  Deposit(where: { depositor: { _ilike: $depositor } }) {
    id
    token
    remainingDeposits
    outstandingIntentAmount
    totalAmountTaken
    totalWithdrawn
  }
  DepositFundActivity(where: { depositor: { _ilike: $depositor } }) {
    depositId
    txHash
  }
}`

/** To Peer's client, too, less is nothing. */
const CENT = 10_000n

/** Rejects when Peer doesn't answer. */
export async function readEscrowOrders(owner: string, fetch: Fetch): Promise<readonly EscrowOrder[]> {
  const body = { query: QUESTION, variables: { depositor: owner } }
  const { data } = asRecord(await fetchJson(peerService.indexerUrl, { fetch, body }))
  const { Deposit: deposits, DepositFundActivity: moves } = asRecord(data)
  // A question that failed is answered with errors, and nothing else.
  if (!Array.isArray(deposits)) throw new TypeError('Peer’s index names no orders.')
  return deposits
    .map(asRecord)
    .filter(({ token }) => asText(token).toLowerCase() === PEER_CONTRACTS.USDC.toLowerCase())
    .map((deposit) => ({
      id: asText(deposit['id']),
      isOpen:
        unitsOf(deposit['remainingDeposits']) >= CENT || unitsOf(deposit['outstandingIntentAmount']) > 0n,
      sold: unitsOf(deposit['totalAmountTaken']),
      returned: unitsOf(deposit['totalWithdrawn']),
      hashes: asList(moves)
        .map(asRecord)
        .filter(({ depositId }) => depositId === deposit['id'])
        .map(({ txHash }) => asText(txHash).toLowerCase()),
    }))
}

function unitsOf(value: unknown): bigint {
  const text = asText(value)
  if (!/^\d+$/.test(text)) throw new TypeError('Peer’s index names no amount.')
  return BigInt(text)
}

/** Posted from this device, and nobody has said yet what became of it. */
export const isOpenCashOut = ({ use, end, payout }: Payment): boolean =>
  use === 'cashOut' && end?.is === 'done' && !payout

/** The list of payments learns what became of each cash-out. */
export async function tellCashOuts(orders: readonly EscrowOrder[]): Promise<void> {
  for (const payment of (await knownPayments()).filter(isOpenCashOut)) {
    const order = orderOf(payment, orders)
    if (order && !order.isOpen) await endPayout(payment.hash, payoutOf(order))
  }
}

/** Nothing while Peer's index doesn't have it yet. */
export function orderOf({ hash, end }: Payment, orders: readonly EscrowOrder[]): EscrowOrder | undefined {
  const landed = (end?.hash ?? hash).toLowerCase()
  return orders.find(({ hashes }) => hashes.includes(landed))
}

const payoutOf = ({ sold, returned }: EscrowOrder) =>
  returned < CENT ? 'arrived' : sold === 0n ? 'returned' : 'inPart'
