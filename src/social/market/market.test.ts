/*
 * Runs the market's curve, trades, refusals and texts, with the chain parts against one test world
 * that all tests share. Personas are made anew for each test, but the market's totals and the
 * ZELVAR pool carry over from one to the next, so the order of the chain tests matters. Steps that
 * must succeed go through `orThrow`; refusals are compared by the sentence that a person would
 * read. Checks of the contract's own rules are simulated, so they leave no trace on the chain.
 */
import 'fake-indexeddb/auto'

import { erc20Abi, formatEther, parseEther, zeroHash } from 'viem'
import { readContract, simulateContract } from 'viem/actions'
import { afterAll, describe, expect, test } from 'vitest'

import { monadClient } from '#chains/mail/monadChain.ts'
import { market as prices } from '#config/deployment/market.ts'
import {
  GLISK_CAP_MAX,
  GLISK_CAP_MIN,
  GLISK_IGNITE_VALUE,
  GLISK_PRESET_COUNT,
  WALLET_PERSONA,
} from '#core/social/limits.ts'
import { KIND_BRETHEL_POST, KIND_POST } from '#core/social/records/kinds.ts'
import { brethelFeedTopic } from '#core/social/records/topics.ts'
import type { Hex } from '#lib/encoding/hex.ts'
import { orThrow } from '#lib/outcome.ts'
import { openEdition } from '#social/editions/changeEditions.ts'
import { EDITIONS, mapEditionError } from '#social/editions/editionsContract.ts'
import { foundBrethel } from '#social/graph/brethels.ts'
import { ZERO_REF } from '#social/inscription/inscriptionContract.ts'
import { inscribeText } from '#social/inscription/inscribeText.ts'
import { retractPost } from '#social/inscription/retractPost.ts'
import { personaAddress, personaBalance } from '#social/personas/personaAddress.ts'
import { socialWorld } from '#social/testing/socialWorld.ts'
import { FAULTS } from '#world/faults.ts'

import { GLISK_CAP_CHOICES, GLISK_PRESETS, gliskCurveCost, gliskStepPrice } from './gliskCurve.ts'
import { formatGliskAmount, gliskCardLine } from './gliskTexts.ts'
import { MARKET, mapGliskError } from './marketContract.ts'
import {
  type GliskQuote,
  brethelHeat,
  gliskCopiesHeld,
  gliskOf,
  gliskOwed,
  listGlisks,
  marketTotals,
  quoteGliskBuy,
  quoteGliskSell,
  zelvarToMon,
} from './readGlisks.ts'
import { buyGlisk, claimGlisk, igniteGlisk, sellGlisk, sellGliskForZelvar } from './tradeGlisk.ts'

const { world, newPersona } = await socialWorld('socialMarkets')
afterAll(() => world.close())

/**
 * Puts a new post by a new persona on the market, through the same calls that the app makes. The
 * defaults are the gentlest preset and 25 copies.
 */
async function ignited({ cap = 25, preset = 0, mon = '50' } = {}) {
  const author = await newPersona(mon)
  const { id, root } = orThrow(await inscribeText(author, KIND_POST, ZERO_REF, `Trade me ${cap}/${preset}`))
  orThrow(await igniteGlisk(author, id, root, { cap, preset }))
  return { author, id, root }
}

const zelvarOf = (owner: Hex) =>
  readContract(monadClient(), {
    address: prices.zelvarToken as Hex,
    abi: erc20Abi,
    functionName: 'balanceOf',
    args: [owner],
  })
/**
 * Works in tenths of a percent, as `BigInt` throws on a fraction: 2.1 gives 979/1000 and 1.5 gives
 * 985/1000. A percentage with two decimals wouldn't do.
 */
const lessThan = (mon: bigint, percent: number): bigint => (mon * BigInt(1000 - percent * 10)) / 1000n

describe('the curve', () => {
  test('is the contract’s, for every preset and cap', async () => {
    // The contract takes the step itself and not the preset's number, so the step is asked for
    // first.
    const reserve = async (preset: number, copies: number) => {
      const step = await readContract(monadClient(), { ...MARKET, functionName: 'stepOf', args: [preset] })
      return readContract(monadClient(), {
        ...MARKET,
        functionName: 'reserveFor',
        args: [step, BigInt(copies)],
      })
    }
    for (const preset of GLISK_PRESETS.keys())
      for (const copies of [0, 1, 2, 10, ...GLISK_CAP_CHOICES, 10_000])
        expect(gliskCurveCost(preset, copies), `${preset} ${copies}`).toBe(await reserve(preset, copies))
    // The app's list and the contract end at the same preset: the first number past the list is
    // refused.
    await expect(reserve(GLISK_PRESETS.length, 1)).rejects.toThrow('BadPreset')
  })

  test('has its prices, and no others', () => {
    // With a base of 25, the first copy costs 25 × (9 + 1) = 250 and the hundredth 25 × (9 + 100)
    // = 2,725. All hundred come to 25 × (900 + 5,050) = 148,750.
    const standard = [gliskStepPrice(1, 1), gliskStepPrice(1, 100), gliskCurveCost(1, 100)]
    expect(standard.map((amount) => formatEther(amount))).toEqual(['250', '2725', '148750'])
    for (const [preset, copies] of [
      [3, 1],
      [0, -1],
      [0, 1.5],
      [-1, 1],
    ] as const)
      expect(() => gliskCurveCost(preset, copies)).toThrow('bad curve point')
  })
})

describe('on chain', () => {
  test('copies are bought and sold back for what was shown, and the author earns on both', async () => {
    const { author, id } = await ignited()
    expect(await gliskOf(id)).toMatchObject({ author: author.address, cap: 25, supply: 0, preset: 0, id })
    const reader = await newPersona('200')
    const before = await personaBalance(reader.address)
    const price = await quoteGliskBuy(id, 3)
    expect(price.zelvar).toBe(gliskCurveCost(0, 3))
    orThrow(await buyGlisk(reader, id, 3, price))
    const paid = before - (await personaBalance(reader.address))
    // The tolerance comes back, so only the network fee is on top.
    expect(paid).toBeGreaterThanOrEqual(price.mon)
    expect(paid).toBeLessThan(price.mon + parseEther('0.1'))
    expect(await gliskCopiesHeld(reader.address, id)).toBe(3)
    // The reserve is that of the whole market, so this holds only as long as no earlier test in
    // this world has left copies out.
    expect(await marketTotals()).toMatchObject({ reserve: gliskCurveCost(0, 3) })

    const poorer = await personaBalance(reader.address)
    const offer = await quoteGliskSell(id, 2)
    orThrow(await sellGlisk(reader, id, 2, offer))
    const got = (await personaBalance(reader.address)) - poorer
    // The network fee comes off what the sale brings, hence the margin below the offer.
    expect(got).toBeGreaterThan(offer.mon - parseEther('0.1'))
    expect(await gliskOf(id)).toMatchObject({ supply: 1 })
    expect((await listGlisks(60)).map((glisk) => glisk.id)).toContain(id)

    const owed = await gliskOwed(author.address)
    // Volume counts both directions: three copies bought for 165 ZELVAR, then two sold for 165 −
    // 50 = 115, together 280. The author's 4% of it is 11.2.
    const traded = gliskCurveCost(0, 3) * 2n - gliskCurveCost(0, 1)
    expect(owed).toBe((traded * 4n) / 100n)
    // The wallet is a persona of the same account with an address of its own, so the claim shows
    // there and not in the author's balance.
    const wallet = await personaAddress({ ...author, persona: WALLET_PERSONA })
    const had = await zelvarOf(wallet)
    orThrow(await claimGlisk(author, wallet))
    expect((await zelvarOf(wallet)) - had).toBe(owed)
    expect(await gliskOwed(author.address)).toBe(0n)
  })

  test('a price that has moved too far is not paid', async () => {
    const { id } = await ignited({ cap: 26 })
    const reader = await newPersona('200')
    const now = await quoteGliskBuy(id, 1)
    // Both directions are refused with the same sentence.
    const moved = /^The price moved while this was open/
    // A MON price shown 2.1% too low is refused, and so is a ZELVAR amount that is off by a single
    // unit. The cap is 26, so 27 copies can't be had.
    const refusals: readonly (readonly [number, GliskQuote, RegExp])[] = [
      [1, { ...now, mon: lessThan(now.mon, 2.1) }, moved],
      [1, { ...now, zelvar: now.zelvar + 1n }, moved],
      [0, now, /^Choose how many copies/],
      [27, now, /^Not that many copies are left/],
    ]
    // `unsent` means that nothing reached the chain, so the quote still holds for the purchase
    // below.
    for (const [count, shown, message] of refusals)
      expect(await buyGlisk(reader, id, count, shown)).toMatchObject({
        is: 'unsent',
        error: { message: expect.stringMatching(message) },
      })
    // 1.5% is still within the tolerance, which brackets it between here and the 2.1% above.
    orThrow(await buyGlisk(reader, id, 1, { ...now, mon: lessThan(now.mon, 1.5) }))
    const offer = await quoteGliskSell(id, 1)
    // Asks for 3% more than the sale brings, which is the same move seen from the seller's side.
    const greedy = { ...offer, mon: offer.mon + (offer.mon * 3n) / 100n }
    expect(await sellGlisk(reader, id, 1, greedy)).toMatchObject({
      error: { message: expect.stringMatching(moved) },
    })
  })

  test('no trade carries more than the key ring signs', async () => {
    const { id } = await ignited({ cap: 100, preset: 2 })
    const rich = await newPersona('5000')
    // 25 copies on the steepest preset cost 125 × (225 + 325) = 68,750 ZELVAR. The persona has
    // 5,000 MON, so that the limit on one transaction is what refuses and not an empty purse.
    const price = await quoteGliskBuy(id, 25)
    expect(price.mon).toBeGreaterThan(parseEther('250'))
    expect(await buyGlisk(rich, id, 25, price)).toMatchObject({
      error: { message: expect.stringMatching(/^That is more than one market transaction may carry/) },
    })
  })

  test('a post is on the market or has an edition, and only its author decides', async () => {
    const { author, root } = await ignited({ cap: 250 })
    const stranger = await newPersona()
    const other = orThrow(await inscribeText(stranger, KIND_POST, ZERO_REF, 'Fixed price'))
    const terms = { supply: 1, price: 0n, closesAt: 0, royaltyBps: 0 }
    orThrow(await openEdition(stranger, other.id, other.root, terms))

    // Gives `allowed` or the sentence for the revert. As it only simulates, one post can be tried
    // again and again without ever being on the market.
    const ignite = (account: Hex, ofRoot: Hex, cap = 25, preset = 0) =>
      simulateContract(monadClient(), {
        ...MARKET,
        account,
        functionName: 'ignite',
        args: [ofRoot, cap, preset, zeroHash, 0],
        value: GLISK_IGNITE_VALUE,
      }).then(() => 'allowed', mapGliskError)
    // The post is on the market already, yet a stranger hears first that it isn't theirs.
    expect(await ignite(stranger.address, root)).toMatch(/^Only the persona that wrote a post/)
    expect(await ignite(author.address, root)).toBe('This post is already on the market.')
    expect(await ignite(stranger.address, other.root)).toMatch(/^This post already has a fixed-price edition/)
    // The same rule from the other side: the editions contract refuses a post that is on the
    // market.
    const open = simulateContract(monadClient(), {
      ...EDITIONS,
      account: author.address,
      functionName: 'open',
      args: [root, 1, 0n, 0n, 0],
    })
    expect(await open.catch(mapEditionError)).toMatch(/^This post is on the market/)

    // The contract takes just what the key ring signs.
    const { root: fresh } = orThrow(await inscribeText(author, KIND_POST, ZERO_REF, 'Another'))
    // Presets count from 0, so the last good one is `GLISK_PRESET_COUNT - 1`. Each limit is tried
    // on both sides.
    const bounds = [
      [GLISK_CAP_MIN, 0, true],
      [GLISK_CAP_MAX, GLISK_PRESET_COUNT - 1, true],
      [GLISK_CAP_MIN - 1, 0, false],
      [GLISK_CAP_MAX + 1, 0, false],
      [GLISK_CAP_MIN, GLISK_PRESET_COUNT, false],
    ] as const
    for (const [cap, preset, isAllowed] of bounds)
      expect((await ignite(author.address, fresh, cap, preset)) === 'allowed', `${cap} ${preset}`).toBe(
        isAllowed,
      )
  })

  test('a post of a Brethel warms it, and its founder has a part', async () => {
    // Three separate personas, so that the founder's part can't be mistaken for the author's.
    const [founder, member, reader] = [await newPersona(), await newPersona(), await newPersona()]
    const brethel = orThrow(await foundBrethel(founder, { name: 'Ember', about: '', open: true }))
    const post = orThrow(await inscribeText(member, KIND_BRETHEL_POST, brethelFeedTopic(brethel.id), 'Ours'))
    const terms = { cap: 25, preset: 0, brethelId: brethel.id }
    // Names the post's own id as the Brethel. It has to come before the real ignition, after which
    // the post would be on the market already.
    const elsewhere = simulateContract(monadClient(), {
      ...MARKET,
      account: member.address,
      functionName: 'ignite',
      args: [post.root, 25, 0, post.id, 0],
      value: GLISK_IGNITE_VALUE,
    })
    expect(await elsewhere.catch(mapGliskError)).toBe('That post is not in that Brethel.')
    orThrow(await igniteGlisk(member, post.id, post.root, terms))
    // Putting a post on the market is no trade and adds no heat.
    expect(await brethelHeat(brethel.id)).toBe(0n)
    orThrow(await buyGlisk(reader, post.id, 1, await quoteGliskBuy(post.id, 1)))
    // The first copy costs 5 × (9 + 1) = 50 ZELVAR. All of it counts as heat, and the founder is
    // owed 1%, which is 0.5.
    expect(await brethelHeat(brethel.id)).toBe(gliskStepPrice(0, 1))
    expect(await gliskOwed(founder.address)).toBe(gliskStepPrice(0, 1) / 100n)
  })

  test('a purchase whose answer is lost is made once; a retracted post can still be sold', async () => {
    const { author, id, root } = await ignited({ cap: 1000 })
    const reader = await newPersona()
    world.fault('monad', FAULTS.sentThenDropped)
    orThrow(await buyGlisk(reader, id, 1, await quoteGliskBuy(id, 1)))
    // Had the purchase been sent again after the lost answer, there would be two.
    expect(await gliskCopiesHeld(reader.address, id)).toBe(1)
    orThrow(await retractPost(author, root))
    expect(await buyGlisk(await newPersona(), id, 1, await quoteGliskBuy(id, 1))).toMatchObject({
      error: { message: expect.stringMatching(/^The author retracted this post/) },
    })
    // Retracting stops purchases only; whoever holds a copy can still get out.
    orThrow(await sellGlisk(reader, id, 1, await quoteGliskSell(id, 1)))
  })

  // The last one: the pool stays empty.
  test('without its pool a sale pays ZELVAR, to the wallet alone', async () => {
    const { id } = await ignited({ cap: 100 })
    const reader = await newPersona('200')
    orThrow(await buyGlisk(reader, id, 2, await quoteGliskBuy(id, 2)))
    // Shows that the pool answers beforehand, so that the missing answer below comes from emptying
    // it.
    expect(await zelvarToMon(parseEther('100'))).toBeGreaterThan(0n)
    await world.feature('socialMarkets').emptyPool()
    expect(await zelvarToMon(parseEther('100'))).toBeUndefined()

    // The curve needs no pool, so the quote still has its ZELVAR amount and only the MON side is
    // 0.
    const offer = await quoteGliskSell(id, 2)
    expect(offer.mon).toBe(0n)
    expect(await sellGlisk(reader, id, 2, offer)).toMatchObject({
      error: { message: expect.stringMatching(/^The ZELVAR pool cannot be reached/) },
    })
    // The reader's own persona address is refused as well, as it isn't the wallet.
    expect(await sellGliskForZelvar(reader.address)(reader, id, 2, offer)).toMatchObject({
      is: 'unsent',
      error: { message: 'ZELVAR from the market is paid to your own wallet only.' },
    })
    const wallet = await personaAddress({ ...reader, persona: WALLET_PERSONA })
    const before = await zelvarOf(wallet)
    orThrow(await sellGliskForZelvar(wallet)(reader, id, 2, offer))
    // ZELVAR is paid out exactly as quoted, with no tolerance, since no pool comes between.
    expect((await zelvarOf(wallet)) - before).toBe(offer.zelvar)
  })
})

// The reason sits in the cause and not in the outer message, once as a bare selector and once as
// the error's name.
test.each([
  ['reverted: 0x97cf6b81', /^Somebody traded just before you/],
  ['Error: PoolShort()', /^The ZELVAR pool did not deliver/],
])('%s is read as a reason', (message, sentence) => {
  expect(mapGliskError(new Error('failed', { cause: new Error(message) }))).toMatch(sentence)
})

// Covers each way of writing and the edges between them. 999.5 keeps two decimals because only a
// full `.00` is dropped, while from 1,000 on amounts are rounded to whole numbers.
test.each([
  ['0', '0'],
  ['0.00009', '<0.0001'],
  ['0.1', '0.1'],
  ['0.12345', '0.1235'],
  ['12', '12'],
  ['12.345', '12.35'],
  ['999.5', '999.50'],
  ['1234.5', '1,235'],
])('%s is written %s', (amount, text) => {
  expect(formatGliskAmount(parseEther(amount))).toBe(text)
})

test('how many are out', () => {
  expect(gliskCardLine(12, 1000)).toBe('Glisk · 12 of 1,000 out')
})
