/*
 * Checks the pure parts of order handling without a chain: market parameters, price and size
 * rounding, order limits, the amount an order needs, and receipt parsing. The cases sit right at
 * the edges, often one atom or one unit from the other outcome. Receipts are built by hand from
 * packed records, where price and size follow from the order id, so an expected value can be
 * traced back to its record.
 */
import {
  concat,
  encodeAbiParameters,
  encodeEventTopics,
  encodePacked,
  type Hex,
  pad,
  parseAbiParameters,
  zeroAddress,
  zeroHash,
} from 'viem'
import { expect, test } from 'vitest'

import { KURU2_MARKET_ABI as abi } from '#portfolio/kuru/core/kuru2Abi.ts'
import { KURU2_MARKETS, KURU2_USDC, kuru2MarketIdFrom } from '#portfolio/kuru/core/kuru2Markets.ts'
import { type Kuru2Market, type Kuru2MarketParams, toBookPrice2 } from '#portfolio/kuru/core/kuru2Units.ts'
import { decodeMarketParams2 } from '#portfolio/kuru/getKuru2Market.ts'

import { checkOrder2, feeRateFor } from './checkOrder2.ts'
import { kuru2OrderFee } from './kuru2OrderFee.ts'
import { describePlacement, parseKuru2Receipt, readKuru2Receipt } from './parseKuru2Receipt.ts'
import { depositFor, sizeWithin } from './placeKuru2.ts'

const EXTRA = {
  baseToken: pad('0x01', { size: 20 }),
  quoteToken: KURU2_USDC,
  baseDecimals: 18,
  quoteDecimals: 6,
  baseSizeMultiplier: 10n ** 10n,
  state: 0,
}
/**
 * A price unit is 0.0001 and a tick is 100 units, so 0.01. A size unit is 10^-8, worth 10^10 base
 * atoms. The minimum order is 10 USDC, and a maximum of 0 means none.
 */
const PARAMS = decodeMarketParams2([10_000, 10n ** 8n, 100, 10_000_000n, 0n, 2000n, 1000n], EXTRA)

test.each([
  [0, 'Kuru returned an empty market.'],
  [2500, 'Kuru market precision is not a power of ten.'],
])('a price precision of %i is refused', (precision, sentence) => {
  expect(() => decodeMarketParams2([precision, 100n, 1, 0n, 0n, 0n, 0n], EXTRA)).toThrow(sentence)
})

// Case and spaces don't matter, and ETH and USD stand for WETH and USDC. A pair with another
// quote, or a quote alone, names no market.
test.each([
  ['mon-usdc', 'mon-usdc'],
  [' cbBTC / USDC ', 'cbbtc-usdc'],
  ['ETH/USD', 'weth-usdc'],
  ['S&P 500', 'spyx-usdc'],
  ['ETH/BTC', undefined],
  ['usdc', undefined],
])('%j names the market %s', (text, id) => {
  expect(kuru2MarketIdFrom(text)).toBe(id)
})

test('a price between two ticks never trades worse than typed', () => {
  // 200.00001 lies between 2,000,000 and 2,000,100 units. A buy goes down to the lower tick and a
  // sell up to the higher.
  expect([true, false].map((isBuy) => toBookPrice2('200.00001', PARAMS, isBuy))).toEqual([
    2_000_000n,
    2_000_100n,
  ])
})

// Each row just misses a limit. 0.009 is below one tick and becomes 0. 429496.7296 is 2^32 units,
// and needs the tick of 1 because the usual one would round it down into range. The largest size
// is 2^96 units, and 199.99 * 0.05 is 9.9995, just under 10.
test.each<[string, string, Partial<Kuru2MarketParams>, string]>([
  ['0.009', '5000', {}, 'Enter a price.'],
  ['429496.7296', '1', { tickSize: 1n }, 'That price is beyond what this book can hold.'],
  ['200', '0.000000009', {}, 'Order size rounds to zero for this market.'],
  ['1', '792281625142643375935.43950336', {}, 'That size is beyond what this book can hold.'],
  ['199.99', '0.05', {}, "Kuru's minimum order is 10 in quote value."],
  ['200', '1', { maxQuoteNotional: 150_500_000n }, "Kuru's maximum order is 150.5 in quote value."],
])('a buy at %s of %s is refused', (price, size, params, sentence) => {
  expect(() => checkOrder2({ ...PARAMS, ...params }, true, price, size, 0n)).toThrow(sentence)
})

// The order is worth 10,000,000 quote atoms, and a rate of 1000 adds 1000. The taking buy adds
// 1/2000, which is 5000, and 64 roundings of 101, which is 6464. On that 10,011,464 the rate of
// 2000 gives 2003, rounded up, so 10,013,467 in all.
test.each([
  ['a sell needs its base', false, true, 5n * 10n ** 16n],
  ['a post-only buy needs its fee too', true, false, 10_001_000n],
  ['a taking buy needs a rounding margin', true, true, 10_013_467n],
])('%s', (_, isBuy, mayTake, need) => {
  const rate = feeRateFor({ makerPps: 1000n, takerPps: 2000n }, !mayTake)
  expect(checkOrder2(PARAMS, isBuy, '200', '0.05', rate, { mayTake }).need).toBe(need)
})

/**
 * Nothing is free in the account, so the whole need is the shortfall. The shared parameters are
 * used whichever market is named.
 */
function sellOf(id: string, size: string) {
  const market = { ...KURU2_MARKETS.find((row) => row.id === id), params: PARAMS } as Kuru2Market
  const check = checkOrder2(PARAMS, false, '200', size, 0n)
  return [
    market,
    { check, rootId: 1n, free: 0n, shortfall: check.need, fee: kuru2OrderFee(market, false, check) },
  ] as const
}

test('a rebasing token may arrive 0.1 % short, and no other may', () => {
  const one = 10n ** 18n
  // The wallet is one atom short of the order plus its million atoms of dust, so the dust is left
  // out.
  expect(depositFor(...sellOf('nvdax-usdc', '1'), one + 999_999n)).toBe(one)
  // Exactly 0.1 % short is still accepted, and the size shrinks to match: 99,900,000 units instead
  // of 100,000,000. One atom less is refused.
  expect(sizeWithin(...sellOf('nvdax-usdc', '1'), one - one / 1000n)).toBe(99_900_000n)
  expect(() => sizeWithin(...sellOf('nvdax-usdc', '1'), one - one / 1000n - 1n)).toThrow(
    'Kuru credited less NVDAx',
  )
  expect(() => sizeWithin(...sellOf('weth-usdc', '1'), one - 1n)).toThrow('Kuru credited less WETH')
  // One missing atom rounds 0.05 down to 4,999,999 units, and at 200 that falls below the minimum
  // of 10.
  expect(() => sizeWithin(...sellOf('nvdax-usdc', '0.05'), one / 20n - 1n)).toThrow('After rounding')
})

const MARKET = '0xc9dE998e272d59a19CEA3783C8dd44f87A86405D'
const [ME, OTHER] = [7, 9]

/**
 * The fields add up to 32 bytes. Price is the id times 100 and size the id times 3.
 */
const word = (maker: number, slot: number, flags: number, orderId: number) =>
  encodePacked(
    ['uint40', 'uint8', 'uint8', 'uint32', 'uint96', 'uint64', 'uint8'],
    [maker, slot, flags, orderId * 100, BigInt(orderId * 3), BigInt(orderId), 5],
  )
/**
 * Book records are 39 bytes long and trade records 64; the rest is filled with zeros.
 */
const update = (...order: Parameters<typeof word>) => pad(word(...order), { dir: 'right', size: 39 })
const trade = (...order: Parameters<typeof word>) => pad(word(...order), { dir: 'right', size: 64 })
const outcome = (code: number) => update(0, 0, code << 1, 0)

function log(eventName: 'BookUpdatesPacked' | 'TradesPacked', accountId: number, ...records: Hex[]) {
  const topics = encodeEventTopics({ abi, eventName, args: { accountId, executor: zeroAddress } }) as Hex[]
  const data =
    eventName === 'TradesPacked'
      ? encodeAbiParameters(parseAbiParameters('bytes32, uint24, address, uint24, bytes'), [
          zeroHash,
          0,
          zeroAddress,
          0,
          concat(records),
        ])
      : encodeAbiParameters(parseAbiParameters('bytes32, bytes'), [zeroHash, concat(records)])
  return { address: MARKET.toLowerCase(), topics, data }
}

const parse = (...logs: Parameters<typeof parseKuru2Receipt>[3]) =>
  parseKuru2Receipt(zeroHash, MARKET, BigInt(ME), logs)

test('a receipt holds what happened to the account in its market, and nothing else', () => {
  // Order 99 must not turn up from any copy of this log: one has another address, one has none,
  // and one has empty data.
  const stray = log('BookUpdatesPacked', ME, update(ME, 9, 0x81, 99))
  const receipt = parse(
    log(
      'BookUpdatesPacked',
      ME,
      update(ME, 0, 0x80, 1),
      update(ME, 0, 0x81, 2),
      update(ME, 1, 0x80, 3),
      update(ME, 1, 0, 3),
      update(OTHER, 0, 0x80, 4),
    ),
    log('BookUpdatesPacked', OTHER, outcome(6)),
    log('TradesPacked', OTHER, trade(ME, 2, 1, 5), trade(ME, 2, 3, 6), trade(OTHER + 1, 0, 0, 7)),
    log('TradesPacked', ME, trade(OTHER, 0, (3 << 3) | 4, 8)),
    { ...stray, address: KURU2_USDC },
    { ...stray, address: undefined },
    { ...stray, data: '0x' },
  )
  // Order 2 replaced order 1 in slot 0, and order 3 was placed and then removed, so only 2 counts
  // as placed. The outcome 3 comes from the taker's trade flags, while the 6 in the other
  // account's log is ignored.
  expect(receipt).toEqual({
    hash: zeroHash,
    placed: [{ orderId: 2n, slot: 0, isBuy: true, price: 200n, size: 6n }],
    removed: [{ orderId: 3n, slot: 1 }],
    makerFills: [{ orderId: 5n, isBuy: true, price: 500n, size: 15n }],
    takerFills: [{ orderId: 8n, isBuy: true, price: 800n, size: 24n }],
    outcomes: [3],
  })
  expect(describePlacement(receipt)).toBe('Part of the order filled. The rest is on the book.')
})

test('malformed logs fail the parse, but not a transaction that is in a block', () => {
  // A book record of 39 bytes inside a trade log breaks the length rule. The strict parser throws,
  // but the reader for mined transactions must still return something, because the order may have
  // taken effect.
  const logs = [log('TradesPacked', ME, update(ME, 0, 0, 1))]
  expect(() => parse(...logs)).toThrow('TradesPacked length is not a multiple of 64.')
  expect(
    describePlacement(readKuru2Receipt({ transactionHash: zeroHash, logs }, MARKET, BigInt(ME))),
  ).toMatch(/Look under Orders/)
})
