/*
 * Decodes the call that Lens prepared for an account and throws unless it does what the person
 * wished. The account's outer call is opened first, then the action inside it, which `readDeed`
 * turns into two checks and a list of rules. Who acts and what is done are compared before the
 * rules, so a wrong deed is reported as such even if it also has a price.
 */
import { parseAbi } from 'viem'

import { readCall } from '#core/social/contracts/readCall.ts'
import { LENS_ACCOUNT_ABI } from '#core/social/lens/lensDeployment.ts'
import { isSameAddress } from '#core/social/transactionFields.ts'
import type { Hex } from '#lib/encoding/hex.ts'
import { UserError } from '#lib/UserError.ts'
import { t } from '#social/lens/texts.ts'

/** What the person asked the account to do. */
export type LensWish =
  | { readonly does: 'createPost'; readonly contentUri: string; readonly isReply: boolean }
  | { readonly does: 'follow' | 'unfollow'; readonly account: string }

/**
 * Selectors come from function names and argument types alone, so the field names here are free.
 * Changing a type or the order of struct fields changes the selector, and genuine calls would no
 * longer be recognised.
 */
const ACTIONS = parseAbi([
  'struct KeyValue { bytes32 key; bytes value; }',
  'struct RuleParams { address rule; bytes32 salt; KeyValue[] params; }',
  'struct RuleSetup { bool enable; KeyValue[] params; }',
  'struct SelectorChange { bytes4 selector; bool required; bool enabled; }',
  'struct RuleChange { address rule; bytes32 salt; RuleSetup setup; SelectorChange[] selectors; }',
  'struct Post { address author; string uri; uint256 reposted; uint256 quoted; uint256 replied; RuleChange[] rules; KeyValue[] extra; }',
  'function createPost(Post post, KeyValue[] custom, RuleParams[] feed, RuleParams[] root, RuleParams[] quoted)',
  'function follow(address follower, address followed, KeyValue[] custom, RuleParams[] graph, RuleParams[] followed, KeyValue[] extra)',
  'function unfollow(address follower, address followed, KeyValue[] custom, RuleParams[] graph)',
])

/** Lens writes the call that the persona signs. It must be the one asked for, and agree to nobody's terms, as a price. */
export function assertIsAsked(data: Hex, account: string, wish: LensWish): void {
  const outer = readCall(LENS_ACCOUNT_ABI, data.toLowerCase() as Hex)
  // `readCall` gives a string in place of a call it can't accept. That string is passed along and
  // ends as no deed, which is refused below.
  const call = typeof outer === 'string' ? outer : readCall(ACTIONS, outer.args[2])
  const deed = typeof call === 'string' ? undefined : readDeed(call)
  if (!deed?.isBy(account) || !deed.isIt(wish)) throw new UserError(t('otherDeed'))
  // A rule that is merely named, with empty `params`, is let through; a single parameter in any of
  // the lists is enough to refuse.
  if (deed.rules.some(({ params }) => params.length > 0)) throw new UserError(t('hasTerms'))
}

type ActionCall = Exclude<ReturnType<typeof readCall<typeof ACTIONS>>, string>

function readDeed(call: ActionCall) {
  if (call.functionName === 'createPost') {
    // Skips the second argument and gathers the three rule lists of feed, root and quoted post, so
    // terms in any of them are seen.
    const [{ author, uri, reposted, quoted, replied }, , ...rules] = call.args
    return {
      isBy: (account: string) => isSameAddress(author, account),
      // `>` binds tighter than `===`, so a reply must be present exactly when wished for. Both
      // other ids are unsigned, so their sum is 0 only if both are: a quoted id of 7 fails.
      isIt: (wish: LensWish) =>
        wish.does === 'createPost' &&
        uri === wish.contentUri &&
        replied > 0n === wish.isReply &&
        reposted + quoted === 0n,
      rules: rules.flat(),
    }
  }
  const [follower, followed, , ...more] = call.args
  // `unfollow` has one rule list, so the second falls back to an empty one. For `follow`, the
  // trailing `extra` is left out.
  const [ofGraph, ofFollowed = []] = more
  return {
    isBy: (account: string) => isSameAddress(follower, account),
    isIt: (wish: LensWish) => wish.does === call.functionName && isSameAddress(followed, wish.account),
    rules: [...ofGraph, ...(ofFollowed as typeof ofGraph)],
  }
}
