import { expect, test } from 'vitest'

import { randomOf } from '#lib/randomOf.ts'

import { buildMailUri, parseMailUri } from './mailCard.ts'
import { parseMailTarget } from './mailTarget.ts'
import { type PendingTexts, reassembleParts } from './reassembleParts.ts'
import { blocksInOrder } from './scanPlan.ts'
import { splitMailText, splitUtf8 } from './splitMailText.ts'

const a = (count: number) => 'a'.repeat(count)
const part = (seq: number | string, total: number | string, text: string) =>
  `\u0001${seq}/${total}\u0002${text}`

function wholeTexts(bodies: readonly string[]): string[] {
  let pending: PendingTexts = {}
  return bodies.flatMap((body) => {
    const next = reassembleParts(pending, body, 0)
    pending = next.pending
    return next.whole === null ? [] : [next.whole]
  })
}

test.each([
  ['nothing', '', [0]],
  ['no white space', a(500), [232, 232, 36]],
  ['an early space', `${a(150)} ${a(100)}`, [232, 19]],
  ['a space at three quarters', `${a(174)} ${a(100)}`, [232, 43]],
  ['a late space', `${a(200)}\n${a(100)}`, [201, 100]],
  ['an emoji on the limit', `${a(230)}😀b`, [230, 3]],
])('a text with %s is cut', (_, text, lengths) => {
  expect(splitUtf8(text, 232).map(({ length }) => length)).toEqual(lengths)
})

test('a text is marked only when it needs several envelopes', () => {
  expect(splitMailText(a(232), false)).toEqual({ chunks: [a(232)], onChainBytes: 300 })
  expect(splitMailText(a(233), false).chunks).toEqual([part(1, 2, a(232)), part(2, 2, 'a')])
  expect(splitMailText(a(3000), true)).toEqual({ chunks: [a(3000)], onChainBytes: 9838 })
  expect(splitMailText(a(3001), true)).toEqual({
    chunks: [part(1, 2, a(3000)), part(2, 2, 'a')],
    onChainBytes: 10_138,
  })
})

test('whatever is split comes back whole, also a text that looks like a part', () => {
  const random = randomOf(1)
  const bits = ['a', 'word ', '\n', 'é', '語', '😀', part(1, 2, '')]
  for (let run = 0; run < 200; run++) {
    const length = 1 + Math.floor(random() ** 4 * 3000)
    const text = Array.from({ length }, () => bits[Math.floor(random() * bits.length)]).join('')
    const { chunks } = splitMailText(text, run % 2 === 0)
    expect(chunks.every((chunk) => !/\p{Surrogate}/u.test(chunk))).toBe(true)
    expect(wholeTexts(chunks)).toEqual([text])
  }
})

test.each([
  ['in any order', [part(2, 3, 'b'), part(1, 3, 'a'), part(3, 3, 'c')], ['abc']],
  [
    'after a text that broke off',
    [part(1, 3, 'x'), part(3, 3, 'z'), part(1, 3, 'a'), part(2, 3, 'b'), part(3, 3, 'c')],
    ['abc'],
  ],
  [
    'among numbers that no text has',
    [part(1, 2, 'a'), part(0, 2, 'x'), part(3, 2, 'y'), part(1, '9'.repeat(400), 'z'), part(2, 2, 'b')],
    ['ab'],
  ],
])('parts join %s', (_, bodies, texts) => {
  expect(wholeTexts(bodies)).toEqual(texts)
})

const ADDRESS = '0x71C7656EC7ab88b098defB751B7401B5f6d8976F'
const HASH = `0x${'1f'.repeat(32)}` as const
const BARE = `zelvar:mail/1?a=${ADDRESS}&h=${HASH}&b=7`

test('a card keeps its order of fields, and drops optional ones that are unfit', () => {
  const bare = { mailAddress: ADDRESS, bundleHash: HASH, bundleBlock: 7n } as const
  const full = {
    ...bare,
    handle: 'mira',
    walletAddress: ADDRESS,
    upgrade: { bundleHash: HASH, block: 9n },
  } as const
  expect(buildMailUri(bare)).toBe(BARE)
  expect(buildMailUri(full)).toBe(`${BARE}&n=mira&w=${ADDRESS}&u=${HASH}&ub=9`)
  expect(parseMailUri(buildMailUri(full))).toEqual(full)
  for (const unfit of ['n=ab', 'n=Mira', 'n=mi.ra', 'w=0x12', `u=${HASH}`, `u=${HASH}&ub=-1`])
    expect(parseMailUri(`${BARE}&${unfit}`)).toEqual(bare)
  expect([BARE.replace('&b=7', ''), BARE.replace('zelvar', 'ZELVAR')].map(parseMailUri)).toEqual([null, null])
})

test.each([
  [' @Mira ', { kind: 'handle', handle: 'mira' }],
  ['@123', { kind: 'handle', handle: '123' }],
  ['Mira ', { kind: 'person', name: 'Mira' }],
  ['', { kind: 'invalid', reason: 'badHandle' }],
  ['#12', { kind: 'id', id: 12 }],
  [ADDRESS, { kind: 'address', address: ADDRESS }],
  [ADDRESS.replace('C7', 'c7'), { kind: 'invalid', reason: 'badAddress' }],
  ['#99999999999999999999', { kind: 'invalid', reason: 'badId' }],
  ['＠ann', { kind: 'handle', handle: 'ann' }],
  ['@ab', { kind: 'invalid', reason: 'badHandle' }],
  ['zelvar:mail/1?a=0x', { kind: 'invalid', reason: 'badCard' }],
])('"%s" names %j', (text, target) => {
  expect(parseMailTarget(text)).toEqual(target)
})

test('buckets are read in block order, and no further than all of them are known', () => {
  const order = (isCut: boolean, head: bigint) =>
    blocksInOrder(
      [
        { bucket: '0xa', blocks: [4n, 9n], isCut: false },
        { bucket: '0xb', blocks: [2n, 4n, 6n], isCut },
      ],
      head,
    ).map(({ block, buckets }) => `${block} ${buckets.join(' ')}`)
  expect(order(false, 9n)).toEqual(['2 0xb', '4 0xa 0xb', '6 0xb', '9 0xa'])
  expect(order(true, 9n)).toEqual(['2 0xb', '4 0xa 0xb', '6 0xb'])
  expect(order(false, 5n)).toEqual(['2 0xb', '4 0xa 0xb'])
})
