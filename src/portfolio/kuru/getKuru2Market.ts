/*
 * Reads a listed Kuru market from the chain and joins its parameters, state and best prices to the
 * row. Parameters are agreed between nodes, checked against what the row expects and then kept in
 * a map that all calls share; state and best prices come from the one client passed in. A failed
 * check throws before anything is stored, so the next call reads the parameters again.
 */
import { isAddressEqual } from 'viem'
import { readContract } from 'viem/actions'

import { activeChain } from '#chains/activeChain.ts'
import { agreed } from '#chains/agreed.ts'
import { type EvmClient, evmClient } from '#chains/evm/evmClient.ts'
import { UserError } from '#lib/UserError.ts'

import { KURU2_MARKET_ABI as abi } from './core/kuru2Abi.ts'
import { KURU2_CHAIN, KURU2_USDC, type Kuru2MarketDef } from './core/kuru2Markets.ts'
import { decodeBestBidAsk, isPow10, type Kuru2Market, type Kuru2MarketParams } from './core/kuru2Units.ts'
import { kuruMarketT as t } from './texts.ts'

const USDC_DECIMALS = 6

export const kuruClient = (): EvmClient => evmClient(activeChain(KURU2_CHAIN))

/** What a typed price and size mean to a book rests on its precisions, so no single node gets to name them. */
export const agreedParams = <Raw extends readonly unknown[]>(
  read: (client: EvmClient) => Promise<Raw>,
): Promise<Raw> =>
  agreed(activeChain(KURU2_CHAIN), (one) => read(evmClient(one)), {
    // Joining flattens nested tuples and writes bigints as digits, so [[100, 5n], 'a'] compares as
    // "100,5,a". Comparing the arrays with === would never match, as each read makes a new one.
    same: (one, other) => one.join() === other.join(),
  })

/**
 * Keyed by market id. The state in these entries is a placeholder of 0, so don't use it from here.
 */
const knownParams = new Map<string, Kuru2MarketParams>()

/** Parameters are read once for the life of the page; state and best prices every time. */
export async function getKuru2Market(row: Kuru2MarketDef, client = kuruClient()): Promise<Kuru2Market> {
  const { address } = row
  // The map is filled only after all three reads succeed, so first calls that overlap each read
  // the parameters themselves.
  const [params, state, best] = await Promise.all([
    knownParams.get(row.id) ?? readParams(row),
    readContract(client, { abi, address, functionName: 'marketState' }),
    readContract(client, { abi, address, functionName: 'bestBidAsk' }),
  ])
  knownParams.set(row.id, params)
  const { bid, ask } = decodeBestBidAsk(best, params)
  // The fresh state replaces the placeholder in a copy, which leaves the shared entry unchanged.
  return { ...row, params: { ...params, state }, bestBid: bid, bestAsk: ask }
}

async function readParams({ address, label, ...row }: Kuru2MarketDef): Promise<Kuru2MarketParams> {
  const [raw, baseToken, quoteToken, quoteDecimals, baseSizeMultiplier] = await agreedParams((client) =>
    Promise.all([
      readContract(client, { abi, address, functionName: 'getMarketParams' }),
      readContract(client, { abi, address, functionName: 'baseToken' }),
      readContract(client, { abi, address, functionName: 'quoteToken' }),
      readContract(client, { abi, address, functionName: 'quoteTokenDecimals' }),
      readContract(client, { abi, address, functionName: 'baseSizeMultiplier' }),
    ]),
  )
  if (!isAddressEqual(baseToken, row.baseToken)) throw new UserError(t('otherBase', { label }))
  // The quote token is approved and deposited under the name USDC, so a node must not get to choose it.
  if (!isAddressEqual(quoteToken, KURU2_USDC) || quoteDecimals !== USDC_DECIMALS)
    throw new UserError(t('otherQuote', { label }))
  const params = decodeMarketParams2(raw, {
    baseToken,
    quoteToken,
    baseDecimals: row.baseDecimals,
    quoteDecimals,
    baseSizeMultiplier,
    state: 0,
  })
  // One token in book units must convert to exactly one token in atoms. With 18 decimals and a
  // size precision of 10^10 the multiplier has to be 10^8; otherwise `baseAtoms` would be off by
  // the same factor as the mismatch.
  if (baseSizeMultiplier * params.sizePrecision !== 10n ** BigInt(row.baseDecimals))
    throw new UserError(t('basePrecision', { label }))
  return params
}

export function decodeMarketParams2(
  raw: readonly [number, bigint, number, bigint, bigint, bigint, bigint],
  extra: Pick<
    Kuru2MarketParams,
    'baseToken' | 'quoteToken' | 'baseDecimals' | 'quoteDecimals' | 'baseSizeMultiplier' | 'state'
  >,
): Kuru2MarketParams {
  // The tuple is read by position, and its last four values are all bigints, so the type checker
  // wouldn't notice if two of them were swapped.
  const [price, sizePrecision, tick, minQuoteNotional, maxQuoteNotional, takerFeeCapPps, makerFeeCapPps] = raw
  const pricePrecision = BigInt(price)
  if (pricePrecision <= 0n || sizePrecision <= 0n) throw new UserError(t('empty'))
  // `decimalsOf` only counts digits: 1000 gives 3, but so would 2500, and typed prices would then
  // be scaled wrongly.
  if (!isPow10(pricePrecision) || !isPow10(sizePrecision)) throw new UserError(t('precision'))
  const limits = { minQuoteNotional, maxQuoteNotional, takerFeeCapPps, makerFeeCapPps }
  return { pricePrecision, sizePrecision, tickSize: BigInt(tick), ...limits, ...extra }
}
