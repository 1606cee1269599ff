/*
 * Follows a password record through its life: it is split into parts and reassembled, signed and
 * verified, and its versions are merged into one item, while the entry inside is validated before
 * it is encoded. The tests share one seeded byte source and a builder of small valid records, so a
 * case states just the fields that it changes.
 */
import { assert, expect, test } from 'vitest'

import { flipped, seededBytes } from '#core/mail/testing/testIdentity.ts'
import { toBigEndian } from '#lib/bytes/bigEndian.ts'
import { concatBytes } from '#lib/bytes/concatBytes.ts'
import { randomOf } from '#lib/randomOf.ts'
import { jsonBytes } from '#passwords/core/formats.ts'
import { paddedLength } from '#passwords/core/keys/envelope.ts'
import { keysOf } from '#passwords/core/testing/testVault.ts'

import { validateEntry } from './entry.ts'
import { encodeEntry } from './entryContent.ts'
import { EntryMerger } from './EntryMerger.ts'
import { decodeRecordPart, encodeRecord, reassembleRecords } from './recordParts.ts'
import { type VaultRecord, signRecord, verifyRecord } from './VaultRecord.ts'

const rng = seededBytes('records')
const [folder, id, writer, other] = ['a', 'b', 'c', 'd'].map((digit) => digit.repeat(32)) as [
  string,
  string,
  string,
  string,
]
/**
 * The change is spread last, so an explicit `undefined` replaces a default, too.
 */
const record = (change: Partial<VaultRecord> = {}): VaultRecord => {
  return { op: 'put', folder, epoch: 1, id, rev: 2, ts: 3, writer, body: Uint8Array.of(4), ...change }
}
/**
 * A refused part decodes to `undefined` and drops out of the list, so damage shows up as a missing
 * part, not as an exception.
 */
const decoded = (parts: readonly Uint8Array[]) => parts.flatMap((part) => decodeRecordPart(part) ?? [])

test.each([
  [0, false, 1],
  [15_360, false, 1],
  [10_670, true, 2],
  [92_160, false, 6],
  [87_469, true, 6],
])(
  'a body of %i bytes (signed: %s) makes %i parts that fit, and comes back in any order',
  (size, isSigned, count) => {
    // In JSON this rev takes 15 digits and this ts 16, so the part counts hold with wide numbers
    // in the header as well.
    const whole = record({
      body: rng(size),
      signature: isSigned ? rng(4691) : undefined,
      rev: 2 ** 48,
      ts: 8.64e15,
    })
    // Zeros fill each part up to its padded length; decoding has to ignore them.
    const padded = encodeRecord(whole, rng).map((part) =>
      concatBytes(part, new Uint8Array(paddedLength(part.length) - part.length)),
    )
    // A part holds 15,360 bytes of body and signature together: 10,670 + 4691 is 15,361, one too
    // many for a single part, while 87,469 + 4691 is 92,160, exactly six.
    expect(padded).toHaveLength(count)
    // The reversed parts, followed by the same parts in order, test disorder and replays at once:
    // still one record comes out.
    expect(reassembleRecords(decoded([...padded.toReversed(), ...padded]))).toEqual([whole])
  },
)

// Each change spoils a record that is otherwise valid. The last body is one byte too long: with
// its signature it makes 92,161 bytes, and six parts hold 92,160.
test.each([
  [{ id: id.toUpperCase() }, 'ids must be 16-byte lowercase hex'],
  [{ rev: 0 }, 'epoch, rev or ts out of range'],
  [{ op: 'folder' as const }, "a folder record's id is its folder id"],
  [{ signature: rng(64) }, 'bad signature size'],
  [{ body: rng(87_470), signature: rng(4691) }, 'body of 87470 bytes is over the 87469-byte record limit'],
])('a bad record is not encoded (%#)', (change, message) => {
  expect(() => encodeRecord(record(change), rng)).toThrow(message)
})

test('a cut, padded or altered part makes no record', () => {
  // The first part takes 15,360 of the 16,000 bytes, which leaves 640 for the second.
  const [first, second] = encodeRecord(record({ body: rng(16_000) }), rng) as [Uint8Array, Uint8Array]
  const { header, chunk } = decodeRecordPart(second) ?? assert.fail()
  // Builds the second part anew from a two-byte header length, the header, the chunk and zeros as
  // padding. A key whose value is `undefined` drops out of the JSON.
  const withHeader = (change: object) => {
    const json = jsonBytes({ ...header, ...change })
    return concatBytes(toBigEndian(json.length, 2), json, chunk, new Uint8Array(4691))
  }
  const recordsWith = (part: Uint8Array) => reassembleRecords(decoded([first, part])).length
  // The control: rebuilt without a change the part still completes the record, so the refusals
  // below are due to the changes.
  expect(recordsWith(withHeader({}))).toBe(1)
  const changes = [{ extra: 1 }, { sig: undefined }, { sig: 4691 }, { ts: 4 }, { part: 2 }, { v: 2 }]
  const damaged = [
    second.subarray(0, -1),
    concatBytes(second, Uint8Array.of(1)),
    flipped(second, -1),
    rng(1),
    first,
  ]
  // `recordsWith` returns a count, so the filter keeps a part that completes a record; an empty
  // list means that none did.
  expect([...changes.map(withHeader), ...damaged].filter(recordsWith)).toEqual([])
})

test('a signature covers every field of its record', () => {
  const { sigSecret, sigPublic } = keysOf('alice')
  const signed = signRecord(record(), sigSecret, rng)
  const changes: Partial<VaultRecord>[] = [
    { op: 'del' },
    { folder: other },
    { epoch: 2 },
    { id: other },
    { rev: 3 },
    { ts: 4 },
    { writer: other },
    { body: rng(1) },
    { signature: undefined },
  ]
  const owner = 'a1'.repeat(16)
  const isSigned = (one: VaultRecord, of = owner) => verifyRecord(one, sigPublic, of)
  expect(isSigned(signed)).toBe(true)
  // The old signature stays on each changed copy, except on the last, which has none. Whatever
  // still verified would be listed here.
  expect(changes.filter((change) => isSigned({ ...signed, ...change }))).toEqual([])
  // Signing with an owner ties the signature to that owner: it fails under another id.
  const bound = signRecord(record(), sigSecret, rng, owner)
  expect([isSigned(bound), isSigned(bound, other)]).toEqual([true, false])
})

test('an entry is tidied, but never its password', () => {
  // In the title the outer space goes and the line break becomes a space, whereas the password
  // keeps its spaces, tab and line break. Omitted fields get defaults, also inside a custom field.
  expect(validateEntry({ title: ' My\nbank ', password: ' a\tb\n', fields: [{ name: 'PIN' }] })).toEqual({
    type: 'login',
    title: 'My bank',
    urls: [],
    username: '',
    password: ' a\tb\n',
    totp: '',
    notes: '',
    fields: [{ name: 'PIN', value: '', secret: false }],
    tags: [],
    favorite: false,
  })
})

test.each([
  [[], 'entry must be an object'],
  [{ colour: 1 }, 'unknown entry field "colour"'],
  [{ type: 'car' }, 'unknown entry type'],
  [{ tags: 'x' }, 'tags must be a list of at most 32'],
  [{ favorite: 1 }, 'favorite must be true or false'],
  [{ urls: ['a', 5] }, 'url 2 must be text'],
  [{ title: 'x'.repeat(257) }, 'title is longer than 256 characters'],
  [{ fields: [{ hint: '' }] }, 'unknown key "hint" in field 1'],
  [{ fields: [{}, { secret: 'yes' }] }, 'field 2: secret must be true or false'],
  [{ fields: Array(9).fill({ value: 'x'.repeat(10_000) }) }, 'this item is too large'],
])('a bad entry is refused (%#)', (value, message) => {
  // Both steps run because a value may pass one and fail the other. Positions in the messages
  // count from 1, and the nine values of the last case make 90,000 characters, more than the
  // largest signed body.
  expect(() => encodeEntry(validateEntry(value))).toThrow(message)
})

test('the same versions in any order, with replays, leave the same item and history', () => {
  // Six versions share each revision, and some differ in nothing but the body: numbers 4 and 14
  // both have rev 5, ts 0 and the same writer. The merger needs a complete order to settle such
  // ties.
  const versions = Array.from({ length: 30 }, (_, at) =>
    record({ rev: 1 + (at % 5), ts: at % 2, writer: at % 3 ? writer : other, body: Uint8Array.of(at) }),
  )
  const merged = [1, 2, 3, 4].map((seed) => {
    const [random, merger] = [randomOf(seed), new EntryMerger()]
    // Every version is drawn twice and sorted by a random place, so each seed gives its own
    // shuffle with replays.
    const draws = [...versions, ...versions].map((one) => ({ one, place: random() }))
    for (const { one } of draws.toSorted((a, b) => a.place - b.place)) merger.apply(one)
    return merger.get(folder, id)
  })
  // Besides the current version there are 29 others, of which the history keeps 20.
  expect([merged[0]?.current.rev, merged[0]?.history.length]).toEqual([5, 20])
  for (const item of merged) expect(item).toEqual(merged[0])
})

test('a deletion hides an item until a higher revision, and pruning uncovers the version below', () => {
  const merger = new EntryMerger()
  const deletion = record({ op: 'del', rev: 3, body: new Uint8Array() })
  // The third call replays the first record below the deletion, so it changes nothing and returns
  // false.
  expect([record(), deletion, record()].map((one) => merger.apply(one))).toEqual([true, true, false])
  expect(merger.live()).toEqual([])
  expect(merger.prune(folder, ({ op }) => op === 'del')).toBe(1)
  // Revision 2 is visible again, yet `maxRev` still counts the pruned deletion.
  expect([merger.live()[0]?.current.rev, merger.maxRev(folder)]).toEqual([2, 3])
})
