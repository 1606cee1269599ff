import { useState } from 'react'

import { BigButton } from '#app/ui/BigButton.tsx'
import { TextField } from '#app/ui/TextField.tsx'
import { claimMailHandle } from '#messaging/identity/mailIdentity.ts'
import { announceMailActivity } from '#messaging/mailActivity.ts'
import type { Mailer } from '#messaging/Mailer.ts'

import { useMailT } from './texts.ts'
import { useMailAction } from './useMailAction.ts'

/** With `onDone` it is a step, which an empty field skips. */
export function HandleForm({ mailer, onDone }: { mailer: Mailer; onDone?: () => void }) {
  const t = useMailT()
  const [typed, setTyped] = useState('')
  const { busy, run } = useMailAction()
  const handle = typed.trim()
  const submit = () =>
    run(async () => {
      if (handle) await claimMailHandle(mailer, handle).then(announceMailActivity)
      onDone?.()
    })
  return (
    <>
      <TextField
        label={t('msg.onb.handleTitle')}
        note={t('msg.onb.handleLead')}
        placeholder={`@${t('msg.onb.handlePlaceholder')}`}
        verbatim
        value={typed}
        onChange={(text) => setTyped(text.toLowerCase())}
        onEnter={handle ? submit : undefined}
      />
      <BigButton
        variant={handle ? 'primary' : 'ghost'}
        busy={busy}
        disabled={!handle && !onDone}
        onClick={submit}
      >
        {t(handle || !onDone ? 'msg.onb.claim' : 'msg.onb.skip')}
      </BigButton>
    </>
  )
}
