import { useCallback, useState } from 'react'

import { humanizeError } from '#app/i18n/humanizeError.ts'
import { joinSentences } from '#app/i18n/joinSentences.ts'
import { useSlot } from '#app/navigation/useSlot.ts'
import { BigButton } from '#app/ui/BigButton.tsx'
import { Check } from '#app/ui/Check.tsx'
import { TextField } from '#app/ui/TextField.tsx'
import { toast } from '#app/ui/toast.ts'
import { amountText } from '#lib/amounts/baseUnits.ts'
import { orThrow } from '#lib/outcome.ts'
import { claimMailHandle } from '#messaging/identity/mailIdentity.ts'
import { announceMailActivity } from '#messaging/mailActivity.ts'
import type { Mailer } from '#messaging/Mailer.ts'

import { useMailT } from './texts.ts'
import { TryAgain } from './TryAgain.tsx'
import { useMailAction } from './useMailAction.ts'
import { useMailRead } from './useMailRead.ts'

/** With `onDone` it is a step, which an empty field skips. */
export function HandleForm({ mailer, onDone }: { mailer: Mailer; onDone?: () => void }) {
  const t = useMailT()
  const [typed, setTyped] = useState('')
  const { busy, run } = useMailAction()
  const handle = typed.trim()
  const payable = useSlot('PayableName')
  const read = useCallback(async () => {
    const name = await payable?.()
    return name && { turnOn: name.turnOn, mon: amountText(await name.cost(mailer), 18, 4) }
  }, [payable, mailer])
  const { value: payment, error, again } = useMailRead(read)
  const isReading = payable !== undefined && !payment && !error
  const [isPaid, setPaid] = useState(true)
  const submit = () =>
    run(async () => {
      if (handle) {
        await claimMailHandle(mailer, handle)
        // The name is taken by now, whatever becomes of the rest.
        if (payment && isPaid)
          await payment
            .turnOn(mailer)
            .then(orThrow)
            .catch((why: unknown) =>
              toast(joinSentences(t('msg.onb.unpaid', { handle }), humanizeError(why)), 'alert', 8000),
            )
        announceMailActivity()
      }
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
        onEnter={handle && !isReading ? submit : undefined}
      />
      {payment ? (
        <Check checked={isPaid} onChange={setPaid}>
          {t('msg.onb.paid', { mon: payment.mon })}
        </Check>
      ) : (
        Boolean(error) && <TryAgain text={t('msg.onb.paidUnread')} onClick={again} />
      )}
      <BigButton
        variant={handle ? 'primary' : 'ghost'}
        busy={busy}
        disabled={handle ? isReading : !onDone}
        onClick={submit}
      >
        {t(handle || !onDone ? 'msg.onb.claim' : 'msg.onb.skip')}
      </BigButton>
    </>
  )
}
