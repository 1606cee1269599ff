/*
 * Draws one own payment as a pane with its shortened hash, its state and what can be done with it.
 * A payment with a known end can only be dismissed; until then the row offers its code.
 */
import { useState } from 'react'

import { humanizeError } from '#app/i18n/humanizeError.ts'
import { Button } from '#app/ui/Button.tsx'
import { Notice } from '#app/ui/Notice.tsx'
import { Pane } from '#app/ui/Pane.tsx'
import { toast } from '#app/ui/toast.ts'
import { forgetMeshPayment } from '#mesh/mesh.ts'
import { type OwnMeshPayment, type OwnState, isFinalState } from '#mesh/relay/ownPayments.ts'
import { meshDict } from '#mesh/texts.ts'

import { PaymentCode } from './PaymentCode.tsx'

/**
 * States that are missing here get 'wait'. 'relay-confirmed' is one of them, since a confirmation
 * that was only heard must not look like the real one.
 */
const TONES: Partial<Record<OwnState, 'good' | 'bad'>> = {
  confirmed: 'good',
  reverted: 'bad',
  refused: 'bad',
  'relay-problem': 'bad',
}

export function OwnPaymentRow({ payment: { hash, state, text, windowPassed } }: { payment: OwnMeshPayment }) {
  const t = meshDict.useT()
  const [showsCode, setShowsCode] = useState(false)
  // The error ends in a toast here, so the promise that the button discards doesn't reject
  // unhandled.
  const dismiss = () =>
    forgetMeshPayment(hash).catch((error: unknown) => toast(humanizeError(error), 'alert'))
  // A hash of 66 characters is shown as its first 12, `0x` included, then `…` and the last 6.
  return (
    <Pane>
      <p className="z-mono">{`${hash.slice(0, 12)}…${hash.slice(-6)}`}</p>
      <Notice tone={TONES[state] ?? 'wait'}>{t(`state.${state}`)}</Notice>
      {isFinalState(state) ? (
        <Button intent="ghost" onClick={() => void dismiss()}>
          {t('own.dismiss')}
        </Button>
      ) : (
        <>
          {windowPassed && <p className="z-note">{t('own.windowPassed')}</p>}
          <Button intent="ghost" onClick={() => setShowsCode(!showsCode)}>
            {t(showsCode ? 'own.hideCode' : 'own.showCode')}
          </Button>
          {showsCode && <PaymentCode text={text} />}
        </>
      )}
    </Pane>
  )
}
