import { useEffect, useRef, useState } from 'react'

import { onLock } from '#app/session/sessionHooks.ts'
import { type Action, useAction } from '#app/ui/flow/useAction.ts'
import { toast } from '#app/ui/toast.ts'
import { useLatestCallback } from '#app/ui/useLatestCallback.ts'
import { KIND_REPLY } from '#core/social/records/kinds.ts'
import type { Hex } from '#lib/encoding/hex.ts'
import type { Done, OnProgress } from '#lib/outcome.ts'
import { isUserError } from '#lib/UserError.ts'
import { showSocialFx } from '#social/celebrate/showSocialFx.ts'
import {
  type InscribeOptions,
  type InscribeOutcome,
  type InscribeProgress,
  type InscribeResult,
  inscribePost,
} from '#social/inscription/inscribePost.ts'
import { chunkPost, planChunks } from '#social/inscription/chunks.ts'
import { postIdOf } from '#social/inscription/inscriptionContract.ts'
import { forgetResume, resumeKey } from '#social/inscription/resumeList.ts'
import { INSCRIBED } from '#social/inscription/sendInscriptionTx.ts'
import { type CopyTarget, noteUnsureCopy } from '#social/screens/slots.ts'
import { type Writer, useSection } from '#social/screens/useSection.ts'
import { recheckStanding } from '#social/standing/noteStanding.ts'
import { useSocialStore } from '#social/store/useSocialStore.ts'

import { forgetDraft, forgetText, keepTextAgain } from './drafts.ts'
import type { EncodedPost } from './encodeDraft.ts'
import { useComposeT } from './texts.ts'

/** The same draft has to give the same bytes: only then does a later try go on with what is on chain. */
export interface Draft {
  readonly encode: () => Promise<EncodedPost>
  /** Gets what was posted, once it is on chain: also after the person has left this screen. */
  readonly copy?: CopyTarget['copy'] | undefined
}

/** Where a post is hung; nothing for one of its own. */
export interface Under {
  readonly ref: Hex
  /** `KIND_REPLY` by default. */
  readonly kind?: number | undefined
}

const ALREADY = { is: 'already' } as const
type Landed = Done<InscribeResult> | typeof ALREADY
type Ended = InscribeOutcome | typeof ALREADY

/** A post on its way. It goes on when its composer is closed, and the next one there takes over watching it. */
interface Sending {
  readonly author: Hex | undefined
  readonly pausing: AbortController
  readonly ended: Promise<Ended>
  progress?: InscribeProgress
  news?: Parameters<OnProgress>[0]
  watch?: Pick<InscribeOptions, 'onStage' | 'onProgress'>
}

/** By place. A composer that knew nothing of it would offer the same text again, and write it twice. */
const underway = new Map<string, Sending>()
export const isUnderway = (place: string): boolean => underway.has(place)
/** Those that still wait for their last part's end. */
const cutOff = new Set<Sending>()
export const isCutOff = (): boolean => cutOff.size > 0

// The keys are going. What is on chain is kept, and the rest is offered after the unlock.
onLock(() => {
  for (const sending of underway.values()) {
    sending.pausing.abort()
    cutOff.add(sending)
  }
  underway.clear()
})

export interface Publishing {
  readonly action: Action<Landed>
  readonly progress: InscribeProgress | undefined
  readonly publish: (draft: Draft) => void
  /** After the part that is being written; the same draft goes on later. */
  readonly pause: () => void
}

/** A draft that is tried again unchanged ends as one post. `place` names the one thing that is written here. */
export function usePublish(place: string, under: Under | undefined, onPublished: () => void): Publishing {
  const t = useComposeT()
  const { writer } = useSection()
  const [progress, setProgress] = useState<InscribeProgress>()
  const sent = useRef<Sending>(undefined)
  const action = useAction<Landed>({
    onDone: ({ is }) => {
      if (is === 'already') toast(t('compose.already'), 'info', 5000)
      else {
        useSocialStore.getState().acceptPermanence()
        showSocialFx(
          t(under && under.kind === undefined ? 'compose.doneReply' : 'compose.done'),
          t('compose.doneSub'),
          'post',
        )
        void recheckStanding(sent.current?.author)
      }
      onPublished()
    },
  })

  const follow = (sending: Sending, onProgress: OnProgress) => {
    sent.current = sending
    sending.watch = { onStage: setProgress, onProgress }
    setProgress(sending.progress)
    if (sending.news) onProgress(sending.news)
    return sending.ended
  }
  const takeOver = useLatestCallback(() => {
    const earlier = underway.get(place)
    if (earlier) action.run((onProgress) => follow(earlier, onProgress))
  })
  useEffect(takeOver, [takeOver])

  const publish = (draft: Draft) =>
    action.run((onProgress) => follow(send(writer, place, under, draft), onProgress))
  return {
    action,
    progress: action.busy ? progress : undefined,
    publish,
    pause: () => sent.current?.pausing.abort(),
  }
}

/** Never waits: from the first moment on the place knows what is under way. */
function send(writer: Writer, place: string, under: Under | undefined, { encode, copy }: Draft): Sending {
  const { address: author } = writer

  const inscribe = async (): Promise<Ended> => {
    const { blob, text, media } = await encode()
    let isCopied = false
    /** Whether the person still looks or not. */
    const settle = (outcome: InscribeOutcome): Ended => {
      if (outcome.is === 'unsure')
        return {
          ...outcome,
          checkStatus: async () => {
            const later = await outcome.checkStatus()
            return later && (settle(later) as typeof later)
          },
        }
      const isThere = outcome.is === 'unsent' && isUserError(outcome.error, INSCRIBED)
      if (outcome.is === 'unsent' && !isThere) keepTextAgain(place)
      if (outcome.is !== 'done' && !isThere) return outcome
      // Whoever unlocked before it landed still has its words in the composer, and may send them again.
      if (!cutOff.has(sending)) forgetResume(resumeKey({ text, ref: under?.ref, media, author }))
      forgetDraft(place)
      if (isThere) {
        // Nobody heard of the first try's end, so its copy may be missing.
        if (copy && author) noteUnsureCopy(author, postIdOf(author, planChunks(chunkPost(blob)).root), text)
        return ALREADY
      }
      if (!isCopied && outcome.is === 'done') void copy?.(text, media, outcome.id)
      isCopied = true
      return outcome
    }
    return settle(
      await inscribePost(writer, blob, {
        ...(under && { ref: under.ref, kind: under.kind ?? KIND_REPLY }),
        copies: copy !== undefined,
        signal: sending.pausing.signal,
        onStage: (progress) => {
          sending.progress = progress
          sending.watch?.onStage?.(progress)
        },
        onProgress: (news) => {
          // Until something is sent, a lock or a reload may leave nothing but the words.
          if (news.hash !== undefined && media.length > 0) forgetText(place)
          sending.news = news
          sending.watch?.onProgress?.(news)
        },
      }),
    )
  }
  const ended = Promise.resolve()
    .then(inscribe)
    .finally(() => {
      cutOff.delete(sending)
      if (underway.get(place) === sending) underway.delete(place)
    })
  const sending: Sending = { author, pausing: new AbortController(), ended }
  underway.set(place, sending)
  return sending
}
