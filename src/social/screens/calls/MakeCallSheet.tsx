/*
 * Collects a token address and a note and sends them as a call, optionally within a brethel. Both
 * texts live in named drafts, so they are still there when the sheet is closed and opened again,
 * and they are emptied once the action is done. Confirming runs the write through the action, and
 * a writer without enough money is sent on to the persona with the words kept.
 */
import { useAction } from '#app/ui/flow/useAction.ts'
import { TextArea } from '#app/ui/TextArea.tsx'
import { TextField } from '#app/ui/TextField.tsx'
import { toast } from '#app/ui/toast.ts'
import { CALL_NOTE_MAX } from '#core/social/records/payloads.ts'
import type { Hex } from '#lib/encoding/hex.ts'
import type { OnProgress } from '#lib/outcome.ts'
import { isUserError } from '#lib/UserError.ts'
import { makeCall } from '#social/calls/makeCall.ts'
import { showSocialFx } from '#social/celebrate/showSocialFx.ts'
import { TOO_POOR } from '#social/personas/sendAsPersona.ts'
import { Points } from '#social/screens/sales/Points.tsx'
import { WriteSheet } from '#social/screens/sales/WriteSheet.tsx'
import { useDraftText } from '#social/screens/useDraftText.ts'
import { useSection } from '#social/screens/useSection.ts'

import { useCallsT } from './texts.ts'

export function MakeCallSheet({
  brethel,
  onClose,
  onDone,
}: {
  brethel?: { readonly id: Hex; readonly name: string } | undefined
  onClose: () => void
  onDone: () => void
}) {
  const t = useCallsT()
  const { writer, onOpenPersona } = useSection()
  const [token, setToken] = useDraftText('call token')
  const [note, setNote] = useDraftText('call note')
  const action = useAction({
    // Runs when the call has gone through. The drafts have to be emptied here, as closing the
    // sheet leaves them as they are and the next call would start with these words.
    onDone: () => {
      showSocialFx(t('calls.called'), t('calls.calledSub'), 'post')
      setToken('')
      setNote('')
      onDone()
    },
  })
  const write = async (onProgress: OnProgress) => {
    const outcome = await makeCall(writer, { token, note, brethelId: brethel?.id }, { onProgress })
    // Too little money is the one failure with a way out from here, so it gets a toast and opens
    // the persona. Other failures are left to the action.
    if (outcome.is === 'unsent' && isUserError(outcome.error, TOO_POOR)) {
      toast(outcome.error.message, 'alert', 6000)
      onOpenPersona()
    }
    // The outcome is returned in the poor case too, since the action needs it to tell an unsent
    // call from a finished one.
    return outcome
  }
  // The token counts as missing until it is 0x followed by 40 hex digits, 42 characters together,
  // which is also the field's limit. The note may stay empty.
  return (
    <WriteSheet
      title={brethel ? t('calls.makeIn', { name: brethel.name }) : t('calls.make')}
      label={t('calls.make')}
      action={action}
      button={t('calls.sheet.go')}
      doing={t('calls.sheet.busy')}
      missing={!/^0x[0-9a-fA-F]{40}$/.test(token.trim())}
      onConfirm={() => action.run(write)}
      onClose={onClose}
    >
      <p className="z-text">{t('calls.sheet.intro')}</p>
      <TextField
        code
        label={t('calls.sheet.token')}
        placeholder={t('calls.sheet.tokenPh')}
        maxLength={42}
        disabled={action.blocked}
        value={token}
        onChange={setToken}
      />
      <TextArea
        label={t('calls.sheet.note')}
        placeholder={t('calls.sheet.notePh')}
        rows={3}
        maxLength={CALL_NOTE_MAX}
        value={note}
        onChange={setNote}
      />
      <Points
        points={[
          t(brethel ? 'calls.sheet.finalBrethel' : 'calls.sheet.final'),
          t('calls.sheet.noPrice'),
          t('calls.sheet.thin'),
          t('calls.notAdvice'),
        ]}
      />
    </WriteSheet>
  )
}
