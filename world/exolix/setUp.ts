import { randomBytes } from 'node:crypto'

import { formatUnits, parseUnits } from 'viem'

import type { Ground } from '#world/ground.ts'
import { depositedAt, type DepositPlace, newDepositPlace } from '#world/intents/deposits.ts'
import { LISTED } from '#world/intents/tokenList.ts'
import { type Asset, amountFor, lessShare, usdOf } from '#world/routes/assets.ts'
import type { Service } from '#world/service.ts'

interface Order {
  id: string
  from: Asset
  to: Asset
  amount: bigint
  amountTo: bigint
  place: DepositPlace
  withdrawalAddress: string
  refundAddress: string | undefined
  status: 'wait' | 'exchanging' | 'success' | 'refunded' | 'overdue'
  paidAtMs?: number
  overdueAtMs: number
  hash?: string
}

export interface Exolix {
  orders: readonly Order[]
  /** Changes what a new order says of itself, as a lying relay would. */
  tamper?: ((answer: Record<string, unknown>) => Record<string, unknown>) | undefined
}

/** The exchange's codes of networks. */
const NETWORKS: Readonly<Record<string, string>> = {
  SOL: 'solana',
  ETH: 'ethereum',
  BASE: 'base',
  MONAD: 'monad',
  ZEC: 'zcash',
  XRP: 'xrp',
  XLM: 'stellar',
  TRX: 'tron',
  BTC: 'bitcoin',
  LTC: 'litecoin',
  DOGE: 'dogecoin',
}
const XMR: Asset = { network: 'monero', symbol: 'XMR', decimals: 12 }
/** Listed by the intents network alone: they reach Monero by a hop. */
const NOT_HERE = new Set(['USDT0', 'USDT'])

const COST_BPS = 120
const LEAST_USD = 8
const MOST_USD = 200_000
const SWAP_MS = 20_000
const WAIT_MS = 2 * 3_600_000

/** An exchange that takes a deposit on one ledger and pays out on another, behind the backend's relay. */
export function setUp(ground: Ground): Exolix {
  const orders: Order[] = []
  const exolix: Exolix = { orders }
  ground.backend('exolix', api(ground, orders, exolix))
  ground.service('exolix', ({ path }) => {
    const order = orders.find(({ id }) => path === `/transaction/${id}`)
    return new Response(order ? `Order ${order.id}: ${order.status}` : 'No such order')
  })
  ground.every(1_000, async () => {
    for (const order of orders) {
      if (order.status === 'wait') await watch(ground, order)
      else if (order.status === 'exchanging' && ground.clock.now() >= (order.paidAtMs ?? 0) + SWAP_MS)
        await payOut(ground, order)
    }
  })
  return exolix
}

function api(ground: Ground, orders: Order[], exolix: Exolix): Service {
  return async ({ method, path, query, body }) => {
    if (path === '/api/v2/rate') {
      const pair = pairIn(Object.fromEntries(query))
      return pair
        ? Response.json(rate(ground, pair, query.get('amount') ?? ''))
        : refuse('Pair is not available')
    }
    const id = /^\/api\/v2\/transactions\/(\w+)$/.exec(path)?.[1]
    if (id) {
      const order = orders.find((one) => one.id === id)
      return order ? Response.json(told(order)) : new Response('{}', { status: 404 })
    }
    if (path !== '/api/v2/transactions' || method !== 'POST') return undefined
    const asked = JSON.parse(body) as Record<string, string> & { amount: unknown }
    const pair = pairIn(asked)
    if (!pair || typeof asked.amount !== 'number')
      return refuse(pair ? 'amount must be a number' : 'No such pair')
    const { toAmount } = rate(ground, pair, String(asked.amount))
    if (toAmount === 0) return refuse('Amount is out of range')
    const order: Order = {
      ...pair,
      id: `ex${randomBytes(8).toString('hex')}`,
      amount: units(pair.from, String(asked.amount)),
      amountTo: units(pair.to, String(toAmount)),
      place: await newDepositPlace(ground, pair.from.network),
      withdrawalAddress: asked['withdrawalAddress'] ?? '',
      refundAddress: asked['refundAddress'],
      status: 'wait',
      overdueAtMs: ground.clock.now() + WAIT_MS,
    }
    orders.push(order)
    const answer = told(order)
    return Response.json(exolix.tamper?.(answer) ?? answer, { status: 201 })
  }
}

interface Pair {
  from: Asset
  to: Asset
}

function pairIn(asked: Readonly<Record<string, unknown>>): Pair | undefined {
  const [from, to] = [
    assetOf(asked['coinFrom'], asked['networkFrom']),
    assetOf(asked['coinTo'], asked['networkTo']),
  ]
  return from && to && { from, to }
}

function assetOf(code: unknown, network: unknown): Asset | undefined {
  if (code === 'XMR') return XMR
  if (NOT_HERE.has(String(code))) return undefined
  return LISTED.find((one) => one.symbol === code && one.network === NETWORKS[String(network)])
}

function rate({ market }: Ground, { from, to }: Pair, amount: string) {
  const price = market.usd(from.symbol) ?? 0
  const amountIn = units(from, amount)
  const usd = usdOf(market, from, amountIn)
  const isInRange = usd >= LEAST_USD && usd <= MOST_USD
  const out = isInRange ? lessShare(amountFor(market, to, usd), COST_BPS) : 0n
  const toAmount = Number(Number(formatUnits(out, to.decimals)).toFixed(8))
  return {
    fromAmount: Number(amount),
    toAmount,
    rate: toAmount / Number(amount) || 0,
    message: isInRange ? null : 'Amount to exchange is out of range',
    minAmount: Number((LEAST_USD / price).toPrecision(4)),
    maxAmount: Number((MOST_USD / price).toPrecision(4)),
    withdrawMin: 0,
  }
}

const units = ({ decimals }: Asset, amount: string) =>
  parseUnits(Number(amount).toFixed(Math.min(decimals, 12)), decimals)

const told = (order: Order) => ({
  id: order.id,
  amount: Number(formatUnits(order.amount, order.from.decimals)),
  amountTo: Number(formatUnits(order.amountTo, order.to.decimals)),
  depositAddress: order.place.address,
  depositExtraId: order.place.memo ?? null,
  withdrawalAddress: order.withdrawalAddress,
  status: order.status,
  hashOut: { hash: order.hash ?? null, link: null },
})

async function watch(ground: Ground, order: Order): Promise<void> {
  const deposited = await depositedAt(ground, order.place, order.from)
  if (deposited > 0n)
    Object.assign(order, { amount: deposited, status: 'exchanging', paidAtMs: ground.clock.now() })
  else if (ground.clock.now() > order.overdueAtMs) order.status = 'overdue'
}

/** At the price of this moment, as a floating rate does. */
async function payOut(ground: Ground, order: Order): Promise<void> {
  const { market } = ground
  const { from, to, amount, withdrawalAddress, refundAddress } = order
  const usd = usdOf(market, from, amount)
  const out = lessShare(amountFor(market, to, usd), COST_BPS)
  const hash = usd >= LEAST_USD && (await pay(ground, to, withdrawalAddress, out).catch(() => undefined))
  if (hash) Object.assign(order, { hash, amountTo: out, status: 'success' })
  else {
    if (refundAddress) await pay(ground, from, refundAddress, amount)
    order.status = 'refunded'
  }
}

const pay = (ground: Ground, { network, symbol, decimals }: Asset, to: string, amount: bigint) =>
  ground.chain(network).fund(to, formatUnits(amount, decimals), symbol)

const refuse = (error: string) => Response.json({ error }, { status: 422 })
