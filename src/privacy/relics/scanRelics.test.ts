/*
 * Tests how free slots are found, against a vault that is only a set of used tags. What matters is
 * that no used slot is given out again, and that no slot is taken on the word of one node alone.
 */
import { expect, test } from 'vitest'

import { type RelicBranch, relicSlotTag } from '#core/privacy/relics/relicSecrets.ts'

import { nextOwnTag, nextReceiveCode, scanRelicBranch } from './scanRelics.ts'

const ROOT = 77n

/** A vault in which relics have come and gone under these slots. */
function vaultWith(slots: readonly number[], branch: RelicBranch = 'slot') {
  const used = new Set(slots.map((slot) => relicSlotTag(ROOT, slot, branch)))
  // Collects the tags asked for, so a test can tell how far a scan went.
  const asked: bigint[] = []
  const readTagStates = (tags: readonly bigint[]) => {
    asked.push(...tags)
    return Promise.resolve(tags.map((tag) => ({ sealed: 0n, passed: 0n, spent: used.has(tag) })))
  }
  return { asked, readTagStates, readRelic: () => Promise.resolve(null) }
}
const upTo = (length: number) => Array.from({ length }, (_, slot) => slot)

test.each([
  ['a new account', [], 0, 20],
  ['five used ones', upTo(5), 5, 30],
  ['a gap', [0, 1, 2, 4, 5, 6, 7, 8, 9, 10], 3, 40],
])('the first free slot after %s', async (_, slots, next, asked) => {
  // The last used slot sets how far the scan goes: to the end of its ten, and twenty further. Slot
  // 4 gives 10 + 20 = 30 tags, slot 10 gives 20 + 20 = 40. The gap at 3 is still the first free
  // slot.
  const vault = vaultWith(slots)
  expect(await scanRelicBranch(ROOT, 'slot', vault)).toMatchObject({ next })
  expect(vault.asked).toHaveLength(asked)
})

test('when all slots are used, none is used again', async () => {
  const refused = { code: 'no-slot-left' }
  await expect(nextOwnTag(ROOT, vaultWith(upTo(2000)))).rejects.toMatchObject(refused)
  await expect(nextReceiveCode(ROOT, vaultWith(upTo(2000), 'recv'))).rejects.toMatchObject(refused)
})

test('a node that calls far more tags used than there are doesn’t lead an NFT to where no scan looks', async () => {
  const [lying, honest] = [vaultWith(upTo(60)), vaultWith(upTo(2))]
  const vault = {
    ...lying,
    // Without a `node` the lying vault answers, with one the honest vault does, so the two differ
    // on slots 2 to 59.
    readTagStates: (tags: readonly bigint[], node?: unknown) => (node ? honest : lying).readTagStates(tags),
  }
  await expect(nextOwnTag(ROOT, vault)).rejects.toMatchObject({ code: 'nodes-disagree' })
  // With slots 0 and 1 used and both answers alike, slot 2 is given.
  expect(await nextOwnTag(ROOT, honest)).toMatchObject({ slot: 2 })
})
