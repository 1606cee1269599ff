/*
 * Sends a post's text and images to the persona's linked Lens account, and offers a copy that
 * didn't arrive a second time. Both ways run through one sender: it reads the draft, notes the
 * copy as missed, signs in, posts, and drops the note once the outcome is done. The note tells
 * whether the copy surely isn't there or may be. The draft of a failed attempt is held in memory
 * only.
 */
import { create } from 'zustand'

import { humanizeError } from '#app/i18n/humanizeError.ts'
import { toast } from '#app/ui/toast.ts'
import { onLock } from '#app/session/sessionHooks.ts'
import type { PostMedia } from '#core/social/post/postBlob.ts'
import type { Hex } from '#lib/encoding/hex.ts'
import { UserError } from '#lib/UserError.ts'
import { excerptOf } from '#social/format/socialTexts.ts'
import { downloadPost } from '#social/inscription/downloadPost.ts'
import { postById } from '#social/inscription/readPosts.ts'
import type { LensActor } from '#social/lens/client/LensAccount.ts'
import type { LensDraft } from '#social/lens/client/lensActions.ts'
import {
  ensureSignedIn,
  linkOf,
  type MissedCopy,
  noteMissedCopy,
  useLensLink,
} from '#social/lens/lensLinks.ts'
import { t as problemT } from '#social/lens/texts.ts'
import type { CopyTarget } from '#social/screens/slots.ts'
import { useSection } from '#social/screens/useSection.ts'

import { lensT, useLensT } from './texts.ts'

interface Copy {
  readonly postId: Hex
  readonly draft: LensDraft
  /** Media that Lens doesn't take stayed out. */
  readonly isPartial: boolean
}

/** The post whose copy is on its way. */
const useSending = create<{ postId: Hex | undefined }>()(() => ({ postId: undefined }))
/** The last copy that surely isn't there. The same draft again becomes one post, however often it is sent. */
let failed: Copy | undefined
// Without the kept draft a retry still works: it reads the post again.
onLock(() => (failed = undefined))

/** The persona's Lens account as a second place for its posts. */
export function useLensCopy(): CopyTarget | undefined {
  const t = useLensT()
  const { writer } = useSection()
  const { address } = writer
  const link = useLensLink(address)
  // `send` notes a copy as missed while it is still on its way, so the retry is withheld for the
  // post that is being sent.
  const sending = useSending(({ postId }) => postId)
  if (!address || !link) return undefined
  const { handle, missed } = link
  const actor = { ...writer, address }
  return {
    label: handle === null ? t('compose.alsoLensAccount') : t('compose.alsoLensHandle', { handle }),
    copy: (text, media, id) => send(actor, id, async () => copyOf(id, text, media)),
    ...(missed &&
      missed.postId !== sending && {
        missed: {
          about: t(missed.sure ? 'compose.lensAgain' : 'compose.lensMaybe', { text: missed.excerpt }),
          retry: () => void send(actor, missed.postId, () => copyAgain(missed)),
          leave: { text: t('compose.lensLeave'), act: () => noteMissedCopy(address, undefined) },
        },
      }),
  }
}

export const noteUnsureLensCopy = (author: Hex, postId: Hex, text: string): void =>
  noteMissedCopy(author, { postId, excerpt: excerptOf(text), sure: false })

function copyOf(postId: Hex, text: string, media: readonly PostMedia[]): Copy {
  // Of two images and a video the images go along, and `isPartial` is true because 2 < 3.
  const images = media.filter(({ mime }) => mime.startsWith('image/'))
  return { postId, draft: { text, images }, isPartial: images.length < media.length }
}

/** After a reload the post is read from Monad. */
async function copyAgain({ postId, sure }: MissedCopy): Promise<Copy> {
  // The kept draft may only stand in for a copy that surely isn't there, and only for the same
  // post.
  if (sure && failed?.postId === postId) return failed
  const post = await postById(postId)
  if (!post) throw new UserError(problemT('nothing'))
  const { manifest, media } = await downloadPost(post)
  return copyOf(postId, manifest.text, media)
}

async function send(actor: LensActor, postId: Hex, read: () => Promise<Copy>): Promise<void> {
  // A second tap while the same post is on its way would send it twice.
  if (useSending.getState().postId === postId) return
  useSending.setState({ postId })
  // Must be read before `note(false)` below overwrites it.
  const earlier = linkOf(actor.address)?.missed
  const mayBeThere = earlier?.postId === postId && !earlier.sure
  let copy: Copy | undefined
  const note = (sure: boolean) => {
    if (copy) noteMissedCopy(actor.address, { postId, excerpt: excerptOf(copy.draft.text), sure })
  }
  try {
    copy = await read()
    const { draft, isPartial } = copy
    if (draft.text === '' && draft.images?.length === 0)
      return toast(lensT('compose.lensVideoOnly'), 'info', 5000)
    // Looked up anew, since the account may have been unlinked while the draft was read.
    const link = linkOf(actor.address)
    if (!link) return
    // The page may not live to hear how it ends.
    note(false)
    await ensureSignedIn(actor, link)
    const { createPost } = await import('#social/lens/client/lensActions.ts')
    // On `unsure` the note from above stays as it is, so the person is asked later whether to try
    // again.
    const outcome = await createPost(actor, draft)
    // Tried again it might be there twice.
    if (outcome.is === 'unsure') return toast(problemT('maybePosted'), 'alert', 7000)
    if (outcome.is !== 'done') throw outcome.error
    noteMissedCopy(actor.address, undefined)
    toast(lensT(isPartial ? 'compose.lensNoVideo' : 'compose.lensAlso'), 'info', 4000)
  } catch (error) {
    failed = copy
    // That this attempt failed says nothing about an earlier one that may have come through, so
    // such a post stays unsure. If reading the draft failed there is no copy, and the note is left
    // alone.
    note(!mayBeThere)
    toast(lensT('compose.lensFailed', { error: humanizeError(error) }), 'alert', 7000)
  } finally {
    useSending.setState({ postId: undefined })
  }
}
