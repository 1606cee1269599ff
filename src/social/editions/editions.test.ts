/*
 * Tests editions in two parts: sales by personas on a chain of the test world, then the pure
 * functions that read and write terms, states and errors. The tests on chain share one world, so
 * each makes its own personas and its own edition. The first import comes before the others
 * because it puts an IndexedDB into the global scope.
 */
import 'fake-indexeddb/auto'

import { parseEther } from 'viem'
import { afterAll, describe, expect, test, vi } from 'vitest'

import { isOpen, sentRecords } from '#chains/evm/sentLedger.ts'
import { KIND_POST } from '#core/social/records/kinds.ts'
import { orThrow } from '#lib/outcome.ts'
import { ZERO_REF } from '#social/inscription/inscriptionContract.ts'
import { inscribeText } from '#social/inscription/inscribeText.ts'
import { retractPost } from '#social/inscription/retractPost.ts'
import { withdrawPersona } from '#social/personas/movePersonaMoney.ts'
import { personaBalance } from '#social/personas/personaAddress.ts'
import { socialWorld } from '#social/testing/socialWorld.ts'
import { FAULTS } from '#world/faults.ts'

import { closeEdition, collectEdition, openEdition, withdrawEarnings } from './changeEditions.ts'
import { mapEditionError } from './editionsContract.ts'
import {
  buildEditionTerms,
  editionState,
  editionStatusLine,
  editionTimeLeft,
  exactMon,
  formatEditionPrice,
  parseMon,
  validateEditionTerms,
} from './editionTerms.ts'
import { type Edition, copiesHeld, editionOf, editionOwed, editionsBy, listEditions } from './readEditions.ts'

const { world, newPersona } = await socialWorld('socialMarkets')
afterAll(() => world.close())

const TERMS = { supply: 3, price: parseEther('2'), closesAt: 0, royaltyBps: 500 }

/**
 * Writes a post as a new persona, opens an edition of it and reads that back. `orThrow` ends the
 * test at once if the setup fails. `shown` plays the part of what a buyer saw and agreed to.
 */
async function withEdition(terms: Partial<typeof TERMS> = {}) {
  const author = await newPersona()
  const { id, root } = orThrow(await inscribeText(author, KIND_POST, ZERO_REF, 'For the shelf'))
  orThrow(await openEdition(author, id, root, { ...TERMS, ...terms }))
  return { author, id, root, shown: (await editionOf(id)) as Edition }
}

describe('on chain', () => {
  test('an author sells copies, and withdraws exactly what was paid', async () => {
    const { author, id, root, shown } = await withEdition()
    const reader = await newPersona()
    expect(shown).toMatchObject({ author: author.address, minted: 0, ...TERMS })
    orThrow(await collectEdition(reader, id, 2, shown))
    expect(await copiesHeld(reader.address, id)).toBe(2)
    // Two copies at 2 MON each.
    expect(await editionOwed(author.address)).toBe(parseEther('4'))

    const before = await personaBalance(author.address)
    orThrow(await withdrawEarnings(author))
    const earned = (await personaBalance(author.address)) - before
    // The fee of the withdrawal comes out of the same balance, so the gain is a little less than
    // the 4 MON that were owed.
    expect(earned).toBeGreaterThan(parseEther('3.9'))
    expect(await editionOwed(author.address)).toBe(0n)

    expect(await listEditions(1)).toMatchObject({ items: [{ id, edition: { minted: 2 } }] })
    expect(await editionsBy(author.address, 100)).toHaveLength(1)
    // Whoever has just sent something is asked again for a while, as nodes may lag.
    const another = await newPersona()
    // The calls start as the array is built and are awaited one by one below. Each has its own
    // reason to fail: no sales, someone else's post, and two copies wanted where 3 - 2 = 1 is
    // left.
    const refusals = [
      [withdrawEarnings(another), 'There is nothing to withdraw.'],
      [openEdition(another, id, root, TERMS), 'Only the persona that wrote a post can do that.'],
      [collectEdition(another, id, 2, shown), 'Not that many copies are left.'],
    ] as const
    for (const [outcome, message] of refusals)
      expect(await outcome).toMatchObject({ is: 'unsent', error: { message } })
  })

  test('what cannot be collected as it was shown is refused before it is signed', async () => {
    const { author, id, root, shown } = await withEdition()
    const reader = await newPersona()
    // Given 1, while a copy costs 2 MON.
    const poor = await newPersona('1')
    // One thing is wrong in each: no copies, another price than the chain has, an id without an
    // edition, too little money, and a persona that is not the author.
    const refusals = [
      [collectEdition(reader, id, 0, shown), 'Choose how many copies.'],
      [collectEdition(reader, id, 1, { ...shown, price: 1n }), /^This edition is not what was shown/],
      [collectEdition(reader, `0x${'77'.repeat(32)}`, 1, shown), 'This post has no edition.'],
      [collectEdition(poor, id, 1, shown), /^This persona does not hold enough MON/],
      [closeEdition(reader, id), 'Only the persona that wrote a post can do that.'],
    ] as const
    for (const [outcome, message] of refusals)
      expect(await outcome).toMatchObject({
        is: 'unsent',
        error: { message: expect.stringMatching(message) },
      })
    // Retracting the post stops its sale but leaves the edition, which the author can still close
    // below.
    orThrow(await retractPost(author, root))
    expect(await collectEdition(reader, id, 1, shown)).toMatchObject({
      error: { message: 'The author retracted this post, so it can no longer be collected.' },
    })
    orThrow(await closeEdition(author, id))
    expect(await editionOf(id)).toMatchObject({ closed: true })
  })

  test('a purchase whose answer is lost is never made twice, not even by a page that knows nothing of it', async () => {
    const { id, shown } = await withEdition()
    const reader = await newPersona()
    // Without new blocks a sent purchase stays undecided, for as long as the test needs it to.
    void world.mining('monad', false)
    // Both calls get this same object, which makes the second one join the first instead of buying
    // again.
    const intent = {}
    const first = collectEdition(reader, id, 1, shown, { intent })
    const again = collectEdition(reader, id, 1, shown, { intent })
    // The purchase has to be in the ledger before the next call, since that is where a call
    // without the intent can learn of it.
    await vi.waitUntil(async () => (await sentRecords()).some(isOpen), 10_000)
    // No intent is given, as from a page that was loaded anew, so this call is refused rather than
    // joined to the first.
    expect(await collectEdition(reader, id, 1, shown)).toMatchObject({
      is: 'unsent',
      error: { code: 'earlier-open' },
    })
    // Once the copy is paid, the persona wouldn't have what it then owed, and could send nothing more.
    expect(await withdrawPersona(reader, reader.address)).toMatchObject({ error: { code: 'earlier-open' } })
    void world.mining('monad', true)
    expect(await first).toMatchObject({ is: 'done' })
    // Compared by identity: both callers get the very same outcome object.
    expect(await again).toBe(await first)
    // Three calls were made, but only one copy was bought.
    expect(await copiesHeld(reader.address, id)).toBe(1)

    world.fault('monad', FAULTS.sentThenDropped)
    orThrow(await collectEdition(reader, id, 1, shown))
    // The earlier copy and this one. Three would mean that the purchase was sent again after its
    // answer was lost.
    expect(await copiesHeld(reader.address, id)).toBe(2)
  })

  test('two tabs that are pressed at the same moment buy once', async () => {
    const { id, shown } = await withEdition()
    const reader = await newPersona()
    // Without a shared intent the two calls count as separate purchases.
    const pressed = [collectEdition(reader, id, 1, shown), collectEdition(reader, id, 1, shown)]
    // Sorted, because either of the two may be the one that goes through.
    expect((await Promise.all(pressed)).map(({ is }) => is).toSorted()).toEqual(['done', 'unsent'])
    expect(await copiesHeld(reader.address, id)).toBe(1)
  })
})

// The first names its error by a selector in upper-case digits, the second by name inside a nested
// cause. The third is a selector that has no sentence, so the result is undefined.
test.each([
  [{ message: 'execution reverted: custom error 0x0BD8A3EB' }, 'This edition is closed.'],
  [{ message: 'failed', cause: { details: 'SaleEnded()' } }, 'This edition is closed.'],
  [{ message: 'execution reverted: custom error 0x4cc38e0a' }, undefined],
])('a failure is read wherever it names an error: %o', (failure, sentence) => {
  expect(mapEditionError(failure)).toBe(sentence)
})

// The long rows are one digit over the limits: 19 decimals, and 13 digits before the point.
test.each([
  ['5', 5],
  ['5.', 5],
  ['.5', 0.5],
  [' 0.25 ', 0.25],
  ['1e3', undefined],
  ['1,5', undefined],
  [`1.${'1'.repeat(19)}`, undefined],
  ['1234567890123', undefined],
  ['.', undefined],
  ['', undefined],
])('%o MON is %o', (text, mon) => {
  expect(parseMon(text)).toBe(mon === undefined ? undefined : parseEther(String(mon)))
})

// The rows follow the order of the checks: copies, price, royalty. 10.01 % is 1001 basis points,
// one too many. The last row has the largest value that each field takes, and passes.
test.each([
  ['', '', '5', 'Enter how many copies, as a whole number.'],
  ['1.5', '', '5', 'Enter how many copies, as a whole number.'],
  ['0', '', '5', 'An edition needs at least one copy.'],
  ['1000001', '', '5', 'An edition can have at most 1,000,000 copies.'],
  ['1', 'x', '5', 'Enter the price in MON, like 5 or 0.25. Leave it empty for a free edition.'],
  ['1', '', '', 'Enter the resale royalty as a percentage, 0 to 10.'],
  ['1', '', '5%', 'Enter the resale royalty as a percentage, 0 to 10.'],
  ['1', '', '10.01', 'The resale royalty can be at most 10%.'],
  ['1000000', '999999999999.999999999999999999', '10', undefined],
])('terms of %s copies at %o with %o %%', (supply, price, royalty, fault) => {
  expect(validateEditionTerms(supply, price, royalty)).toBe(fault)
})

test('terms are what the contract takes', () => {
  // Seven days are 604,800 seconds, and counted from 1000 they end at 605,800. The spaces around
  // 250 do no harm.
  expect(buildEditionTerms(' 250 ', '0.5', '7.25', 7, 1000)).toEqual({
    supply: 250,
    price: parseEther('0.5'),
    closesAt: 605_800,
    royaltyBps: 725,
  })
  expect(buildEditionTerms('1', '', '0', 0, 1000)).toMatchObject({ price: 0n, closesAt: 0 })
})

test('what an edition is right now', () => {
  const edition: Edition = {
    author: '0x',
    supply: 2000,
    minted: 1500,
    royaltyBps: 0,
    closed: false,
    closesAt: 0,
    openedAt: 0,
    price: 0n,
  }
  const at = (closesAt: number) => editionTimeLeft({ closesAt }, 1000)
  // Seconds left, counted from a `now` of 1000. 4000 is over one hour but under two, and 49 hours
  // round down to 2 days.
  expect([100, 4000, 3 * 3600, 49 * 3600, 0, -1].map((left) => at(1000 + left))).toEqual([
    'ends in under an hour',
    '1 hour left',
    '3 hours left',
    '2 days left',
    '',
    '',
  ])
  expect(editionStatusLine(edition, 0)).toBe('Edition · 1,500 of 2,000 collected · Free')
  // Its time is over as well, at 9 against 5, but being sold out comes first.
  expect(editionStatusLine({ ...edition, minted: 2000, closesAt: 5 }, 9)).toBe(
    'Edition · sold out · 2,000 copies',
  )
  expect(editionStatusLine({ ...edition, closed: true }, 0)).toBe(
    'Edition · closed · 1,500 of 2,000 collected',
  )
  expect(editionState({ ...edition, closesAt: 5 }, 5)).toBe('open')
  expect(editionState({ ...edition, closesAt: 5 }, 6)).toBe('ended')
  // Zeros at the end of the fraction are dropped. `exactMon` below writes zero as an amount, where
  // `formatEditionPrice` would say that it is free.
  expect(formatEditionPrice(parseEther('1234.0500'))).toBe('1,234.05 MON')
  expect(exactMon(0n)).toBe('0 MON')
})
