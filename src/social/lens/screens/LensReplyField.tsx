import { useRef, useState } from 'react'

import { Button } from '#app/ui/Button.tsx'
import { TextField } from '#app/ui/TextField.tsx'
import { toast } from '#app/ui/toast.ts'
import { createPost, type LensDraft } from '#social/lens/client/lensActions.ts'
import { usePostT } from '#social/screens/post/texts.ts'

import { useLensT } from './texts.ts'
import type { LensDeeds } from './useLensDeed.ts'

const REPLY_MAX = 2000

export function LensReplyField({
  postId,
  handle,
  deeds: { act, blocked },
  onReplied,
}: {
  postId: string
  handle: string
  deeds: LensDeeds
  onReplied: () => void
}) {
  const t = useLensT()
  const post = usePostT()
  const [text, setText] = useState('')
  const draft = useRef<LensDraft>(undefined)
  const words = text.trim()
  const send = () => {
    if (words === '' || blocked) return
    // Unchanged words are the same draft, so that trying again can't post them twice.
    if (draft.current?.text !== words) draft.current = { text: words, commentOn: postId }
    const reply = draft.current
    act(
      (actor, onProgress) => createPost(actor, reply, { onProgress }),
      () => {
        draft.current = undefined
        setText('')
        toast(t('lf.replied'))
        onReplied()
      },
    )
  }
  return (
    <TextField
      label={t('lf.replyPh', { handle })}
      hideLabel
      placeholder={t('lf.replyPh', { handle })}
      maxLength={REPLY_MAX}
      value={text}
      onChange={setText}
      onEnter={send}
      after={
        <Button intent="plain" busy={blocked} disabled={!blocked && words === ''} onClick={send}>
          {post('post.reply')}
        </Button>
      }
    />
  )
}
