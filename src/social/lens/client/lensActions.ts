import { asRecord } from '#lib/asValue.ts'
import { type Outcome, type Settled, type Unsure, unsent, withFate } from '#lib/outcome.ts'
import { payOnce } from '#lib/payOnce.ts'
import { UserError } from '#lib/UserError.ts'
import { t } from '#social/lens/texts.ts'
import type { SendOptions } from '#social/personas/sendAsPersona.ts'

import { signLensAnswer, TRANSACTION_FIELDS } from './signLensAnswer.ts'
import { type LensPicture, uploadPost } from './grove.ts'
import type { LensActor } from './LensAccount.ts'
import { comments, timeline } from './lensPosts.ts'
import { lensQuery, lensRefusal, mayHaveArrived } from './lensQuery.ts'
import { lensAccessToken, sessionAccount } from './lensSession.ts'

/** A post that is to be made. Hand the same object over again to try again: it becomes one post. */
export interface LensDraft {
  readonly text: string
  readonly images?: readonly LensPicture[]
  /** The id of the post that it replies to. */
  readonly commentOn?: string
}

const POST = `mutation($r: CreatePostRequest!) { post(request: $r) { ${TRANSACTION_FIELDS}
  ... on PostResponse { hash } ... on PostOperationValidationFailed { reason }
} }`
const changeFollow = (field: 'follow' | 'unfollow', name: 'Follow' | 'Unfollow') =>
  `mutation($r: Create${name}Request!) { ${field}(request: $r) { ${TRANSACTION_FIELDS}
  ... on ${name}Response { hash } ... on AccountFollowOperationValidationFailed { reason }
} }`
const FOLLOW = changeFollow('follow', 'Follow')
const UNFOLLOW = changeFollow('unfollow', 'Unfollow')
const UPVOTE = `mutation($r: AddReactionRequest!) { addReaction(request: $r) {
  __typename ... on AddReactionFailure { reason }
} }`

/** A reply that isn't there after this time never came to be. */
const LOOK_MS = 60_000

const uploads = new WeakMap<LensDraft, string>()
/** Accounts whose posts wait for a signature: for them an answer that got lost has changed nothing. */
const signing = new Set<string>()

/** Never throws. */
export function createPost(
  actor: LensActor,
  draft: LensDraft,
  { onProgress }: SendOptions = {},
): Promise<Outcome> {
  return payOnce(draft, async () => {
    try {
      return await post(actor, draft, { onProgress })
    } catch (error) {
      return unsent(error)
    }
  })
}

async function post(actor: LensActor, draft: LensDraft, options: SendOptions): Promise<Outcome> {
  const { text, images = [], commentOn } = draft
  if (!text && images.length === 0) throw new UserError(t('nothing'))
  const token = await lensAccessToken({ persona: actor.address })
  const account = sessionAccount(actor.address) ?? ''
  const contentUri = uploads.get(draft) ?? (await uploadPost(text, images))
  // The same file again, so that the chain pipeline recognises a transaction that was refused and still landed.
  uploads.set(draft, contentUri)
  const begunMs = Date.now()
  let answer: unknown
  try {
    const request = { contentUri, ...(commentOn && { commentOn: { post: commentOn } }) }
    answer = (await lensQuery(POST, request, token))['post']
  } catch (error) {
    if (!mayHaveArrived(error) || signing.has(account)) throw error
    return inDoubt(draft, account, begunMs)
  }
  if (asRecord(answer)['__typename'] === 'SelfFundedTransactionRequest') signing.add(account)
  const wish = { does: 'createPost', contentUri, isReply: commentOn !== undefined } as const
  return signLensAnswer(actor, answer, wish, options)
}

/** Lens may have posted by itself without our hearing of it. The post then shows up. */
function inDoubt({ text, commentOn }: LensDraft, account: string, begunMs: number): Unsure<Settled> {
  const checkStatus = async (): Promise<Settled | undefined> => {
    try {
      const { items } = await (commentOn ? comments(commentOn) : timeline(account))
      const isIt = (one: (typeof items)[number]) =>
        one.author.toLowerCase() === account.toLowerCase() &&
        one.text === text &&
        one.timestamp >= begunMs / 1000 - 60
      if (items.some(isIt)) return { is: 'done', hash: '' } as const
      // A timeline may leave out its owner's posts, so only a missing reply says something.
      return commentOn && Date.now() - begunMs > LOOK_MS ? unsent(new UserError(t('notPosted'))) : undefined
    } catch {
      return undefined
    }
  }
  const error = withFate(new UserError(t('maybePosted')), 'unsure')
  return { is: 'unsure', hash: '', pending: false, error, checkStatus }
}

/** Never throws. */
export async function setFollow(
  actor: LensActor,
  account: string,
  follows: boolean,
  options: SendOptions = {},
): Promise<Outcome> {
  try {
    const token = await lensAccessToken({ persona: actor.address })
    const does = follows ? 'follow' : 'unfollow'
    const answer = await lensQuery(follows ? FOLLOW : UNFOLLOW, { account }, token)
    return await signLensAnswer(actor, answer[does], { does, account }, options)
  } catch (error) {
    return unsent(error)
  }
}

/** Needs no transaction, and a second one changes nothing. */
export async function upvote(actor: LensActor, postId: string): Promise<void> {
  const token = await lensAccessToken({ persona: actor.address })
  const answer = await lensQuery(UPVOTE, { post: postId, reaction: 'UPVOTE' }, token)
  const { __typename, reason } = asRecord(answer['addReaction'])
  if (__typename !== 'AddReactionResponse') throw lensRefusal(reason)
}
