import { randomUUID } from 'node:crypto'

import { FAUCET } from '#world/coins/book.ts'
import { type StarknetChain, tokenAt, UNLISTED_TOKEN } from '#world/coins/starknet.ts'
import { type Contract, felt, feltsOf, starknetAddress, u256 } from '#world/coins/starknetCalls.ts'
import type { Ground } from '#world/ground.ts'

const EXCHANGE = '0x04270219d365d6b017231b52e92b3fb5d7c8378b05e9abc97724537a80e93b0f'
const AVNU_BPS = 15n
const UNLISTED_USD = 0.02

interface Quote {
  sell: string
  buy: string
  sellAmount: bigint
  buyAmount: bigint
  feeBps: bigint
  feeRecipient: string
}

/** AVNU's quotes and its exchange contract, which trades at the world's prices. Its token list is in `market`. */
export function setUp(ground: Ground): void {
  const quotes = new Map<string, Quote>()
  const worth = (address: string) => {
    const [symbol = '', token] = tokenAt(address) ?? []
    const usd = token === UNLISTED_TOKEN ? UNLISTED_USD : ground.market.usd(symbol)
    return token && usd
      ? { price: BigInt(Math.round(usd * 1e12)), unit: 10n ** BigInt(token.decimals) }
      : undefined
  }
  /** Both fees are taken in the token that is bought. */
  const trade = (sell: string, buy: string, amount: bigint, feeBps: bigint) => {
    const [given, got] = [worth(sell), worth(buy)]
    if (!given || !got) return undefined
    const gross = (amount * given.price * got.unit) / (got.price * given.unit)
    const fee = (gross * feeBps) / 10_000n
    return { fee, out: gross - fee - (gross * AVNU_BPS) / 10_000n }
  }

  const exchange: Contract = ({ caller, is, calldata, allowance }) => {
    if (!is('multi_route_swap')) return 'ENTRYPOINT_NOT_FOUND'
    const addressAt = (at: number) => starknetAddress(calldata[at] ?? 0n)
    const [sell, buy, amount] = [addressAt(0), addressAt(3), u256(calldata, 1)]
    const made = trade(sell, buy, amount, calldata[9] ?? 0n)
    if (allowance(sell) < amount) return 'ERC20: insufficient allowance'
    if (!made || made.out < u256(calldata, 6)) return 'Insufficient tokens received'
    return [
      { token: sell, from: caller, to: EXCHANGE, amount },
      { token: buy, from: FAUCET, to: addressAt(8), amount: made.out },
      { token: buy, from: FAUCET, to: addressAt(10), amount: made.fee },
    ]
  }
  const chain = ground.chain('starknet') as StarknetChain
  chain.deploy(EXCHANGE, exchange)

  const quote = (query: URLSearchParams) => {
    const said = (name: string) => query.get(name) ?? '0x0'
    const [sell, buy] = [said('sellTokenAddress'), said('buyTokenAddress')]
    const [sellAmount, feeBps] = [BigInt(said('sellAmount')), BigInt(said('integratorFees'))]
    const made = trade(sell, buy, sellAmount, feeBps)
    if (!made?.out) return []
    const quoteId = randomUUID()
    const feeRecipient = said('integratorFeeRecipient')
    quotes.set(quoteId, { sell, buy, sellAmount, buyAmount: made.out, feeBps, feeRecipient })
    return [
      {
        quoteId,
        sellTokenAddress: sell,
        buyTokenAddress: buy,
        sellAmount: felt(sellAmount),
        buyAmount: felt(made.out),
        integratorFees: felt(made.fee),
        integratorFeesBps: felt(feeBps),
        avnuFeesBps: felt(AVNU_BPS),
        routes: [{ name: 'Ekubo' }, { name: 'Nostra' }],
      },
    ]
  }

  ground.service('avnu', ({ method, path, query, body }) => {
    if (path === '/swap/v2/quotes') return Response.json(quote(query))
    if (path !== '/swap/v2/build' || method !== 'POST') return undefined
    const asked = JSON.parse(body) as { quoteId: string; takerAddress: string; slippage: number }
    const found = quotes.get(asked.quoteId)
    if (!found) return Response.json({ messages: ['Invalid quote id'] }, { status: 400 })
    return Response.json({ calls: callsOf(found, asked.takerAddress, asked.slippage) })
  })
}

function callsOf(
  { sell, buy, sellAmount, buyAmount, feeBps, feeRecipient }: Quote,
  taker: string,
  slippage: number,
) {
  const least = (buyAmount * BigInt(Math.round((1 - slippage) * 10_000))) / 10_000n
  const amounts = [sell, ...feltsOf(sellAmount), buy, ...feltsOf(buyAmount), ...feltsOf(least)]
  return [
    { contractAddress: sell, entrypoint: 'approve', calldata: [EXCHANGE, ...feltsOf(sellAmount)] },
    {
      contractAddress: EXCHANGE,
      entrypoint: 'multi_route_swap',
      calldata: [...amounts, taker, felt(feeBps), feeRecipient, '0x0'],
    },
  ]
}
