/*
 * Reads legacy Kuru markets, books, orders and margin balances from the chain. A market's
 * parameters come through agreedParams, are checked and then stay in a map shared by the module,
 * while its book is read anew on each load because prices move. The parameters have to be there
 * first, since decoding a book needs its precisions. Order and balance reads build on the same
 * markets and turn raw units into display numbers.
 */
import { getAddress } from 'viem'
import { readContract } from 'viem/actions'

import { allReadable } from '#lib/allReadable.ts'
import { displayNumber } from '#lib/amounts/displayNumber.ts'
import { isDecimals } from '#lib/amounts/isDecimals.ts'
import type { Hex } from '#lib/encoding/hex.ts'
import { UserError } from '#lib/UserError.ts'
import { fromBookSize2 } from '#portfolio/kuru/core/kuru2Units.ts'
import { agreedParams, kuruClient } from '#portfolio/kuru/getKuru2Market.ts'
import { kuruMarketT } from '#portfolio/kuru/texts.ts'

import { KURU_MARGIN_ABI, KURU_MARKET_ABI as abi } from './kuruAbi.ts'
import {
  decodeKuruBook,
  decodeKuruMarketParams,
  KURU_MARGIN_ACCOUNT,
  KURU_MARKETS,
  type KuruBook,
  type KuruMarket,
  type KuruMarketDef,
  type KuruMarketParams,
  kuruSideToken,
} from './kuruProtocol.ts'

/**
 * Keyed by market id and filled only after readParams has accepted the values, so a failed read is
 * tried again on the next load.
 */
const knownParams = new Map<string, KuruMarketParams>()

async function getKuruMarket(row: KuruMarketDef): Promise<KuruMarket> {
  const params = knownParams.get(row.id) ?? (await readParams(row))
  knownParams.set(row.id, params)
  const { bids, asks } = await getKuruBook({ ...row, params })
  // decodeKuruBook sorts both sides best first, so the first level holds the best price.
  return { ...row, params, bestBid: bids[0]?.[0] ?? 0, bestAsk: asks[0]?.[0] ?? 0 }
}

async function readParams({ address }: KuruMarketDef): Promise<KuruMarketParams> {
  const params = decodeKuruMarketParams(
    await agreedParams((client) => readContract(client, { abi, address, functionName: 'getMarketParams' })),
  )
  // kuruOrderNeed divides by sizePrecision, and a bigint division by zero throws.
  const isSound =
    params.pricePrecision > 0n &&
    params.sizePrecision > 0n &&
    isDecimals(params.baseDecimals) &&
    isDecimals(params.quoteDecimals)
  if (!isSound) throw new UserError(kuruMarketT('empty'))
  return params
}

/** The built-in markets, then the added ones, as far as they can be read. */
export function loadKuruMarkets(added: readonly KuruMarketDef[] = []): Promise<KuruMarket[]> {
  return allReadable([...KURU_MARKETS, ...added].map(getKuruMarket))
}

export async function getKuruBook({
  address,
  params,
}: Pick<KuruMarket, 'address' | 'params'>): Promise<KuruBook> {
  return decodeKuruBook(await readContract(kuruClient(), { abi, address, functionName: 'getL2Book' }), params)
}

export interface KuruLiveOrder {
  readonly owner: Hex
  /** What is left of it, as a display number. */
  readonly size: number
}

/** Nothing for an order that is filled or cancelled. */
export async function getKuruOrder(
  { address, params }: KuruMarket,
  orderId: bigint,
): Promise<KuruLiveOrder | undefined> {
  const id = Number(orderId)
  const [owner, size, , , , price, , isBuy] = await readContract(kuruClient(), {
    abi,
    address,
    functionName: 's_orders',
    args: [id],
  })
  // An id without a record reads as zeros.
  if (size === 0n || price === 0) return undefined
  // A fill leaves the order's record as it was and only moves the head of its price level past it.
  const functionName = isBuy ? 's_buyPricePoints' : 's_sellPricePoints'
  const [head] = await readContract(kuruClient(), { abi, address, functionName, args: [BigInt(price)] })
  // Ids grow along a price level. With id 5, a head of 7 means the order is gone, a head of 5 or 3
  // that it still waits; a head of 0 is an empty level.
  return head === 0 || head > id ? undefined : { owner, size: fromBookSize2(size, params) }
}

export function kuruMarginBalance(owner: string, token: Hex): Promise<bigint> {
  return readContract(kuruClient(), {
    abi: KURU_MARGIN_ABI,
    address: KURU_MARGIN_ACCOUNT,
    functionName: 'getBalance',
    args: [getAddress(owner), token],
  })
}

/** What the owner has in the margin account, of the markets' assets; zeros are left out. */
export async function kuruMarginBalances(owner: string, markets?: readonly KuruMarket[]) {
  const sides = (markets ?? (await loadKuruMarkets())).flatMap((market) => [
    kuruSideToken(market, 'base'),
    kuruSideToken(market, 'quote'),
  ])
  // Markets share assets, so the map keeps one entry per token; otherwise USDC would be read and
  // listed once for each market that quotes in it.
  const assets = [...new Map(sides.map((side) => [side.token, side])).values()]
  const balances = await Promise.all(
    assets.map(async ({ token, decimals, symbol }) => ({
      symbol,
      amount: displayNumber(await kuruMarginBalance(owner, token), decimals),
    })),
  )
  return balances.filter(({ amount }) => amount > 0)
}
