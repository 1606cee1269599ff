/*
 * Runs the launchpad code on small hand-made records, from parsing and curve progress to venue
 * lookup, holder concentration and the finished scans. Time is fixed at NOW, so ages come out the
 * same on every run. Flags are compared as strings of level and label, which makes a changed
 * wording, severity or order fail a test.
 */
import { describe, expect, test } from 'vitest'

import type { TokenScan } from '#portfolio/scan/core/tokenScan.ts'

import { bondingStatus } from './bondingStatus.ts'
import { nadFunScan, pumpFunScan } from './curveScans.ts'
import { launchpadFor } from './launchpadFor.ts'
import { nadFunConcentration, nadFunConcentrationFlags } from './nadFunConcentration.ts'
import { nadFunIsMonQuoted, nadFunVenueId, type NadFunToken, parseNadFunToken } from './nadFunToken.ts'
import { parsePumpFunCoin, pumpCoinFromJupiter, type PumpFunCoin } from './pumpFunCoin.ts'

const NOW = Date.UTC(2026, 5, 1)
const HOUR = 3_600_000
const told = ({ flags }: Pick<TokenScan, 'flags'>) => flags.map(({ level, label }) => `${level} ${label}`)

describe('pump.fun', () => {
  // At the end 1,073 − 793.1 = 279.9 trillion units remain, so the SOL side must grow to 30 ×
  // 1,073 / 279.9 = 115.005. Less the 30 virtual SOL at the start, that leaves 85.005 to raise.
  const opening = {
    virtual_sol_reserves: 30e9,
    virtual_token_reserves: 1_073e12,
    real_token_reserves: 793.1e12,
  }
  // The same curve after 30 SOL came in: 60 × 536.5 equals 30 × 1,073, and the 536.5 trillion
  // units sold are gone from both coin reserves. The target therefore stays 85.005, and 30 of it
  // is 35.3%.
  const halfway = {
    real_sol_reserves: 30e9,
    virtual_sol_reserves: 60e9,
    virtual_token_reserves: 536.5e12,
    real_token_reserves: 256.6e12,
  }

  // When the real coins equal the virtual ones, none would remain at the end and the price would
  // have no limit, so the fallback of 85 applies. Holding 90 SOL caps progress at 100 but doesn't
  // graduate the coin; only `complete` or a pool does.
  test.each([
    ['a new curve', opening, [false, 0, 0, 85.005, 85.005, false]],
    ['a curve with 30 SOL', halfway, [false, 35.3, 30, 55.005, 85.005, false]],
    ['no reserves', { real_sol_reserves: 17e9 }, [false, 20, 17, 68, 85, true]],
    ['more than the fallback', { real_sol_reserves: 90e9 }, [false, 100, 90, 0, 85, true]],
    ['impossible reserves', { ...opening, real_token_reserves: 1_073e12 }, [false, 0, 0, 85, 85, true]],
    ['a complete curve', { complete: true }, [true, 100, 85, 0, 85, true]],
    ['a coin with a pool', { ...halfway, raydium_pool: 'pool' }, [true, 100, 85.005, 0, 85.005, false]],
  ])(
    'the progress of %s',
    (_, coin, [graduated, progressPct, solInCurve, solRemaining, solTarget, estimated]) => {
      expect(bondingStatus(coin)).toEqual({
        graduated,
        progressPct,
        solInCurve,
        solRemaining,
        solTarget,
        estimated,
      })
    },
  )

  test('a token-list entry is a coin only if it began on pump.fun', () => {
    const entry = { id: 'm', launchpad: 'pump.fun', symbol: 'S', name: 'N', mcap: 9_000, circSupply: 12.5 }
    // The list starts with null to show that unusable entries are skipped before the id is
    // matched.
    const coinOf = (changes: object) => pumpCoinFromJupiter('m', [null, { ...entry, ...changes }])
    // A supply of 12.5 becomes 12,500,000 units, which is six decimals. Any graduation time marks
    // the coin complete though no pool is known, and a liquidity of 0 is kept as a real figure.
    expect(coinOf({ liquidity: 0, graduatedAt: 'then', createdAt: '2026-06-01T00:00:00Z' })).toMatchObject({
      complete: true,
      raydium_pool: null,
      total_supply: 12_500_000,
      liquidity_usd: 0,
      created_timestamp: NOW,
    })
    expect(coinOf({ decimals: 9 })).toMatchObject({ usd_market_cap: 9_000 })
    // With nine decimals the supply is left out, while the market cap still comes through.
    expect(coinOf({ decimals: 9 })).not.toHaveProperty('total_supply')
    // Each change alone is enough to refuse the entry: another launchpad, a symbol that isn't
    // text, another id.
    expect([{ launchpad: 'bags' }, { symbol: 7 }, { id: 'other' }].map(coinOf)).toEqual([null, null, null])
  })

  test('a scan values the SOL in the curve, and misses links only where the source has any', () => {
    // At 100 dollars a SOL: a billion coins at 60 / 536.5M SOL each.
    const record = { mint: 'm', symbol: 'S', total_supply: 1e15, usd_market_cap: 6e12 / 536.5e6, ...halfway }
    // The script link is dropped in parsing, which is why the scan below reports no website. The
    // 30 SOL at 100 dollars give its 3,000.
    const coin = parsePumpFunCoin('m', {
      ...record,
      website: 'javascript:alert(1)',
      created_timestamp: NOW - HOUR,
    })
    expect(told(pumpFunScan(coin as PumpFunCoin, NOW))).toEqual([
      'warn Pre-bond — trading on the pump.fun bonding curve, not a DEX yet',
      `bad Thin curve liquidity ($${(3_000).toLocaleString()})`,
      'warn Brand new (<24h old)',
      'warn No socials or website listed',
    ])
    // A listed liquidity is used in place of the 3,000 from the reserves, and 5,000 is just enough
    // for a warning. The coin is now exactly 24 hours old, so it no longer counts as brand new.
    const listed = { ...(coin as PumpFunCoin), liquidity_usd: 5_000 }
    expect(told(pumpFunScan(listed, NOW + 23 * HOUR)).slice(1)).toEqual([
      `warn Curve liquidity $${(5_000).toLocaleString()}`,
    ])
  })
})

describe('nad.fun', () => {
  const ADDRESS = `0x${'77'.repeat(20)}`
  const tokenOf = (info: object = {}, market: object = {}) =>
    parseNadFunToken({ token_info: { token_id: ADDRESS, symbol: 'GLOW', ...info }, market_info: market })

  test('what a stranger wrote becomes plain text and https links', () => {
    // The name begins with a character that reverses text direction, which is removed, and its
    // line break becomes a space. The image is refused for plain http, the website for being a
    // data link.
    const info = {
      name: '\u202eGlow\nworm',
      image_uri: 'http://a.example/p',
      twitter: 'https://x.com/g',
      website: 'data:,',
    }
    expect(
      tokenOf(info, { market_type: 'V2_DEX', reserve_quote: '2500000000000000000', price_usd: '' }),
    ).toMatchObject({
      name: 'Glow worm',
      imageUrl: null,
      twitter: 'https://x.com/g',
      website: null,
      version: 'V2',
      graduated: true,
      reserveNative: 2.5,
      priceUsd: null,
    })
    // An id that isn't an address, or a symbol of invisible characters only, refuses the whole
    // token.
    expect([tokenOf({ token_id: '../x' }), tokenOf({ symbol: '\u200b' })]).toEqual([null, null])
  })

  // The quote's address outweighs its symbol: "MON" at another address is not MON. With no quote
  // details at all, MON is assumed.
  test.each([
    [{}, true],
    [{ symbol: 'WMON', quote_id: '0x3bd359c1119da7da1d913d1c4d2b7c461115433a' }, true],
    [{ symbol: 'MON', quote_id: ADDRESS }, false],
    [{ symbol: 'USDC' }, false],
  ])('a curve quoted in %o trades for MON: %s', (quote_info, expected) => {
    expect(nadFunIsMonQuoted(tokenOf({}, { quote_info }) as NadFunToken)).toBe(expected)
  })

  test('its venue ids tell the curve from the pools', () => {
    // Ids are matched by exact case, and "constructor" must not find the property that every
    // object inherits.
    const kinds = [false, true].map((graduated) => launchpadFor(nadFunVenueId({ graduated }))?.kind)
    expect([...kinds, launchpadFor('Pump-fun'), launchpadFor('constructor')]).toEqual([
      'curve',
      'amm',
      null,
      null,
    ])
  })

  // Large holders are found wherever they stand in the list. Twelve holders of 4 make 48 in all,
  // but only ten count, hence 40%. The good flag for the holder count appears at 500 and not at
  // 499.
  test.each([
    [
      [10, 30, 60],
      3,
      [
        'bad Creator still holds 30% of supply',
        'bad One wallet holds 60% of supply',
        'bad Top 10 wallets hold 100%',
      ],
    ],
    [
      [25, 5, 20],
      499,
      [
        'warn Creator still holds 5% of supply',
        'warn Largest holder has 25% of supply',
        'warn Top 10 wallets hold 50%',
      ],
    ],
    [Array<number>(12).fill(4), 500, ['good Top 10 hold 40% — spread out', 'good 500 holders']],
  ])('holders with %j of 100, the second being the creator', (balances, count, expected) => {
    const holders = balances.map((balance, at) => ({ address: `0xa${at}`, nickname: null, balance }))
    // The creator is given as 0xA1 and listed as 0xa1, so the match has to ignore case.
    const concentration = nadFunConcentration(holders, 100, count, '0xA1')
    expect(told({ flags: concentration ? nadFunConcentrationFlags(concentration) : [] })).toEqual(expected)
  })

  test('a scan without the contracts’ help', () => {
    // The creation time is in seconds here, one minute before NOW. Curve and concentration are
    // left out, so the stage has no percentage and no flag speaks of large holders.
    const token = tokenOf({ is_nsfw: true, created_at: NOW / 1000 - 60 }, { holder_count: 1 }) as NadFunToken
    expect(told(nadFunScan(token, NOW))).toEqual([
      'warn On the nad.fun bonding curve, not a DEX yet',
      'bad Thin curve liquidity ($0)',
      'warn Brand new (<24h old)',
      'warn Only 1 holder',
      'warn No socials or website listed',
      'warn Flagged NSFW on nad.fun',
    ])
  })
})
