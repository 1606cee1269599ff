import { useRef, useState } from 'react'

import { type Action, useAction } from '#app/ui/flow/useAction.ts'
import { toast } from '#app/ui/toast.ts'
import { type PostMedia, encodePost } from '#core/social/post/postBlob.ts'
import { KIND_REPLY } from '#core/social/records/kinds.ts'
import type { Hex } from '#lib/encoding/hex.ts'
import type { Done } from '#lib/outcome.ts'
import { isUserError } from '#lib/UserError.ts'
import { showSocialFx } from '#social/celebrate/showSocialFx.ts'
import { type InscribeProgress, type InscribeResult, inscribePost } from '#social/inscription/inscribePost.ts'
import { forgetResume, resumeCreatedAt, resumeKey } from '#social/inscription/resumeList.ts'
import { INSCRIBED } from '#social/inscription/sendInscriptionTx.ts'
import type { CopyTarget } from '#social/screens/slots.ts'
import { useSection } from '#social/screens/useSection.ts'
import { recheckStanding } from '#social/standing/noteStanding.ts'
import { useSocialStore } from '#social/store/useSocialStore.ts'

import { forgetDraft } from './drafts.ts'
import { useComposeT } from './texts.ts'

export interface Draft {
  readonly text: string
  readonly files: readonly File[]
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

export interface Publishing {
  readonly action: Action<Landed>
  readonly progress: InscribeProgress | undefined
  readonly publish: (draft: Draft) => void
  /** After the part that is being written; the same draft goes on later. */
  readonly pause: () => void
}

/** Puts a draft on chain. Tried again unchanged, it goes on with what is there already and ends as one post. */
export function usePublish(under: Under | undefined, onPublished: () => void): Publishing {
  const t = useComposeT()
  const { writer } = useSection()
  const [progress, setProgress] = useState<InscribeProgress>()
  const sent = useRef<{ key: string; copyOnce: () => void; pausing: AbortController }>(undefined)
  const action = useAction<Landed>({
    onDone: ({ is }) => {
      if (!sent.current) return
      const { key, copyOnce } = sent.current
      forgetResume(key)
      if (is === 'already') toast(t('compose.already'), 'info', 5000)
      else {
        useSocialStore.getState().acceptPermanence()
        showSocialFx(
          t(under && under.kind === undefined ? 'compose.doneReply' : 'compose.done'),
          t('compose.doneSub'),
          'post',
        )
        void recheckStanding(writer.address)
        copyOnce()
      }
      onPublished()
    },
  })

  const publish = ({ text: typed, files, copy }: Draft) =>
    action.run(async (onProgress) => {
      const text = typed.trim()
      const media = await Promise.all(
        files.map(async (file) => ({ mime: file.type, bytes: new Uint8Array(await file.arrayBuffer()) })),
      )
      const key = resumeKey({ text, ref: under?.ref, media, author: writer.address })
      const pausing = new AbortController()
      let isCopied = false
      const copyOnce = () => {
        if (!isCopied) void copy?.(text, media as PostMedia[])
        isCopied = true
      }
      sent.current = { key, copyOnce, pausing }
      const outcome = await inscribePost(
        writer,
        encodePost({ text, media, createdAt: resumeCreatedAt(key) }),
        {
          ...(under && { ref: under.ref, kind: under.kind ?? KIND_REPLY }),
          signal: pausing.signal,
          onStage: setProgress,
          onProgress,
        },
      )
      // Here too: the person may have left this screen meanwhile.
      if (outcome.is === 'done') {
        forgetResume(key)
        forgetDraft(writer.accountId, under?.ref)
        copyOnce()
      }
      return outcome.is === 'unsent' && isUserError(outcome.error, INSCRIBED) ? ALREADY : outcome
    })
  return {
    action,
    progress: action.busy ? progress : undefined,
    publish,
    pause: () => sent.current?.pausing.abort(),
  }
}
