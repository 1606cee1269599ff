/*
 * Builds account calls like those Lens answers with and checks which of them `assertIsAsked` lets
 * through for a given wish. Two rows match their wish, and the others differ from a matching call
 * in one respect, such as the author, the target or a price. The inner calls are encoded with the
 * compiled contracts' own ABI, so the hand-written signatures in `assertIsAsked` are checked
 * against it too.
 */
import { encodeFunctionData } from 'viem'
import { expect, test } from 'vitest'
import { LENS_ACCOUNT_ABI, LENS_CHAIN } from '#core/social/lens/lensDeployment.ts'
import { contract } from '#world/contracts/compile.ts'

import { assertIsAsked, type LensWish } from './assertIsAsked.ts'

const [ME, MIRA, EVE] = ['aa', 'bb', 'ee'].map((byte) => `0x${byte.repeat(20)}` as const) as [
  `0x${string}`,
  `0x${string}`,
  `0x${string}`,
]
/**
 * The one entry in `params` is what makes this a price: the same rule with empty `params` would
 * pass.
 */
const PRICE = [
  { rule: EVE, salt: `0x${'0'.repeat(64)}`, params: [{ key: `0x${'1'.repeat(64)}`, value: '0x99' }] },
]

/** The account's call, as Lens would write it. */
function writes(of: 'LensFeed' | 'LensGraph', functionName: string, args: readonly unknown[]) {
  const inner = encodeFunctionData({ abi: contract(`lens/${of}`).abi, functionName, args })
  return encodeFunctionData({ abi: LENS_ACCOUNT_ABI, args: [LENS_CHAIN.feed, 0n, inner] })
}
/**
 * `change` overrides fields of the post, and `terms` fills the third argument, the first of the
 * three rule lists.
 */
const post = (change: object = {}, terms: readonly unknown[] = []) =>
  writes('LensFeed', 'createPost', [
    {
      author: ME,
      contentURI: 'lens://mine',
      repostedId: 0n,
      quotedId: 0n,
      repliedId: 0n,
      ruleChanges: [],
      extraData: [],
      ...change,
    },
    [],
    terms,
    [],
    [],
  ])
const follow = (whom: string, terms: readonly unknown[] = []) =>
  writes('LensGraph', 'follow', [ME, whom, [], [], terms, []])

const POST: LensWish = { does: 'createPost', contentUri: 'lens://mine', isReply: false }
const FOLLOW: LensWish = { does: 'follow', account: MIRA }

test.each([
  ['the post', post(), POST, /^signed$/],
  ['the follow', follow(MIRA), FOLLOW, /^signed$/],
  ['other words', post({ contentURI: 'lens://evil' }), POST, /other than what you asked/],
  ['a reply to somebody', post({ repliedId: 7n }), POST, /other than what you asked/],
  ['somebody else’s quote', post({ quotedId: 7n }), POST, /other than what you asked/],
  ['a post for another account', post({ author: EVE }), POST, /other than what you asked/],
  ['a follow of somebody else', follow(EVE), FOLLOW, /other than what you asked/],
  ['a follow in place of a post', follow(MIRA), POST, /other than what you asked/],
  ['a paid post', post({}, PRICE), POST, /a price/],
  ['a paid follow', follow(MIRA, PRICE), FOLLOW, /a price/],
] as const)('Lens writes %s', (_, data, wish, ending) => {
  // A call that is let through ends in the error 'signed', so accepted and refused rows can share
  // one assertion.
  const check = () => {
    assertIsAsked(data, ME, wish)
    throw new Error('signed')
  }
  expect(check).toThrow(ending)
})
