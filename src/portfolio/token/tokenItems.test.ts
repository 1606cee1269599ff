/*
 * Checks how rows and outside holdings become list entries, and how these are hidden, set apart
 * and sorted. Most tests build rows from short texts, pass them through tokenItems and then
 * tokenLists, and compare symbols in order. The expected orders rest on two levels: first the
 * weight of a place, then the chosen sort, with worth and amount to break ties.
 */
import { expect, test } from 'vitest'

import type { HubSort } from '#app/settings/core/hubSort.ts'
import { tokensForChain } from '#portfolio/core/bundledTokens.ts'
import type { ExternalHolding } from '#portfolio/core/externalHolding.ts'
import type { PortfolioRow } from '#portfolio/core/portfolio.ts'

import { allocationText, externalItem, tokenItems, tokenLists } from './tokenItems.ts'

/** "base USDC": the token that the wallet knows; "base USDC?": another one of that name. */
function row(what: string, ui: number, usd: number | null, more: Partial<PortfolioRow> = {}): PortfolioRow {
  const [chainId = '', name = ''] = what.split(' ')
  const symbol = name.replace('?', '')
  // A question mark makes name and symbol differ, so the lookup is skipped and the row gets a
  // made-up address. The same happens to a symbol that the list of the chain lacks.
  const known = name === symbol ? tokensForChain(chainId).find((token) => token.symbol === symbol) : undefined
  return {
    chainId,
    chainName: chainId,
    token: known ?? { chainId, address: `0x${symbol}`, symbol, decimals: 18 },
    raw: BigInt(Math.round(ui * 1e6)),
    ui,
    usd,
    change24h: null,
    change7d: null,
    change30d: null,
    spark: null,
    acquired: false,
    ...more,
  }
}

/**
 * With monad as home, the native coin there gets the highest place.
 */
const facts = { homeChainId: 'monad', acquiredAt: () => undefined }
const choices = { hideZeroBalances: true, hideSpam: true, hubSort: 'value' as HubSort, pinnedTokens: [] }
/**
 * Writes each entry as its symbol and number of rows, so 'USDC 2' is one coin with two rows. The
 * result holds the main list, the spam and whether anything was hidden.
 */
const told = (rows: PortfolioRow[], more: Partial<typeof choices & { pinnedTokens: string[] }> = {}) => {
  const { main, spam, someHidden } = tokenLists(tokenItems(rows, facts), { ...choices, ...more })
  const names = (items: typeof main) => items.map((item) => `${item.symbol} ${item.rows.length}`).join()
  return [names(main), names(spam), someHidden]
}

test('one coin on several networks is one entry, and a namesake stays alone', () => {
  // The first two share the key USDC and add up to 12, ahead of the namesake's 0.5.
  const rows = [row('monad USDC', 5, 5), row('base USDC', 7, 7), row('base USDC?', 9, 0.5)]
  expect(told(rows)).toEqual(['USDC 2,USDC 1', '', false])
  const test = row('arc-testnet USDC', 100, null)
  expect(told([...rows, test])).toEqual(['USDC 2,USDC 1,USDC 1', '', false])
  const added = row('custom-7 USDC', 100, null)
  added.token = { ...added.token, address: 'native' }
  expect(told([...rows, added])).toEqual(['USDC 2,USDC 1,USDC 1', '', false])
})

test('of the other chains, empty coins hide except Quantus, Algorand and Starknet, and unasked tokens are spam', () => {
  // The amount doubles as the worth, so BTC with 7 comes before DAI with 3. A null amount counts
  // as 0.
  const item = (symbol: string, amount: number | null, more?: Partial<ExternalHolding>) =>
    externalItem({ symbol, name: symbol, amount, usd: amount, change24h: null, ...more }, facts.acquiredAt)
  const { main, spam, someHidden } = tokenLists(
    [
      item('DOGE', 0),
      item('LTC', null),
      item('QTC', 0),
      item('ALGO', null),
      item('STRK', 0, { name: 'Starknet', starknetToken: { address: '0x4', decimals: 18 } }),
      item('BTC', 7),
      item('WIN', 9, {
        src: 'near-extra',
        nearUnverified: true,
        nearToken: { contractId: 'win.near', decimals: 0 },
      }),
      ...tokenItems([row('base DAI', 3, 3)], facts),
    ],
    choices,
  )
  expect(main.map(({ symbol }) => symbol)).toEqual(['BTC', 'DAI', 'QTC', 'ALGO', 'STRK'])
  // A found token carries its contract in its symbol, which tells it from a namesake.
  expect([spam.map(({ symbol }) => symbol), someHidden]).toEqual([['WIN·win.near'], true])
})

test('what came by itself and has no price is set apart, unless it was bought here', () => {
  // Both lack a price, but the acquired flag keeps MINE out of the spam. With spam shown, both are
  // worth 0 and the larger amount leads.
  const rows = [row('base GIFT?', 1e6, null), row('base MINE?', 3, null, { acquired: true })]
  expect(told(rows)).toEqual(['MINE 1', 'GIFT 1', false])
  expect(told(rows, { hideSpam: false })).toEqual(['GIFT 1,MINE 1', '', false])
})

test('an unasked namesake does not get the place of the real coin', () => {
  // The symbol USDC would earn a place near the top, but spam gets weight 0, so DAI wins by its
  // $3.
  const rows = [row('base USDC?', 9_000, null), row('ethereum DAI', 3, 3)]
  expect(told(rows, { hideSpam: false })).toEqual(['DAI 1,USDC 1', '', false])
})

test('empty coins of possible homes stay in sight, others don’t', () => {
  // Nothing is held here, so the native coins of home networks stay and ARB goes, which sets
  // someHidden.
  const rows = [row('monad MON', 0, 0), row('arbitrum ARB?', 0, 0), row('base ETH', 0, 0)]
  expect(told(rows)).toEqual(['MON 1,ETH 1', '', true])
  expect(told(rows, { hideZeroBalances: false })).toEqual(['MON 1,ETH 1,ARB 1', '', false])
})

test.each([
  ['value', [], 'WBTC,MON,ETH'],
  ['value', ['ETH'], 'ETH,WBTC,MON'],
  ['name', [], 'MON,ETH,WBTC'],
] as const)(
  'an empty coin doesn’t come before $50,000 when sorted by %s with %o pinned',
  (hubSort, pinnedTokens, order) => {
    // Sorting by value takes 4 off an empty coin that isn't pinned: MON falls from 3 to -1 and ETH
    // from 1 to -3, both behind WBTC at 0. Pinned, ETH keeps its 2.
    const rows = [row('monad MON', 0, 0), row('base ETH', 0, 0), row('ethereum WBTC', 0.5, 50_000)]
    const { main } = tokenLists(tokenItems(rows, facts), { ...choices, hubSort, pinnedTokens })
    expect(main.map(({ symbol }) => symbol).join()).toBe(order)
  },
)

/**
 * MON has weight 3, BNB and USDC have 1 and the others 0, so WBTC stays behind USDC although it is
 * worth more.
 */
const holdings = [
  row('ethereum DAI', 30, 30, { change24h: 0.1 }),
  row('ethereum WBTC', 0.001, 90, { change24h: -3 }),
  row('ethereum USDC', 1, 1),
  row('monad MON', 10, 0.4, { change24h: 9 }),
  row('bnb BNB', 0.1, 80, { change24h: 2 }),
  row('ethereum PYUSD', 40, 40),
]

test.each([
  ['value', [], 'MON,BNB,USDC,WBTC,PYUSD,DAI'],
  ['value', ['DAI'], 'MON,DAI,BNB,USDC,WBTC,PYUSD'],
  ['name', [], 'MON,BNB,USDC,DAI,PYUSD,WBTC'],
  ['balance', [], 'MON,USDC,BNB,PYUSD,DAI,WBTC'],
  ['change', [], 'MON,BNB,USDC,DAI,WBTC,PYUSD'],
  ['recent', [], 'MON,BNB,USDC,DAI,WBTC,PYUSD'],
] as const)('sorted by %s with %o pinned', (hubSort, pinnedTokens, order) => {
  // Coins without a time count as 0 when sorted by recent, so they follow DAI and WBTC within
  // their weight.
  const times: Record<string, number> = { DAI: 5, WBTC: 4 }
  const items = tokenItems(holdings, { ...facts, acquiredAt: ({ symbol }) => times[symbol] })
  const { main } = tokenLists(items, { ...choices, hubSort, pinnedTokens })
  expect(main.map(({ symbol }) => symbol).join()).toBe(order)
})

// Shares under 0.5 percent give no text, those under 10 keep one decimal, and larger ones are
// rounded to whole percents.
test.each([
  [0.4, ''],
  [4.26, '4.3%'],
  [42.6, '43%'],
  [null, ''],
])('%s of a hundred reads %o', (usd, text) => {
  expect(allocationText(usd, 100)).toBe(text)
})
