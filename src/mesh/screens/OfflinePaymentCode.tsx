import { useState } from 'react'

import { Button } from '#app/ui/Button.tsx'
import { useMeshState } from '#mesh/mesh.ts'
import { isFinalState } from '#mesh/relay/ownPayments.ts'
import { meshDict } from '#mesh/texts.ts'

import { PaymentCode } from './PaymentCode.tsx'

/** The code of one offline payment, for the lists that name it. Nothing once this device knows its end. */
export function OfflinePaymentCode({ hash }: { hash: string }) {
  const t = meshDict.useT()
  const payment = useMeshState(({ own }) => own.find((one) => one.hash === hash.toLowerCase()))
  const [isShown, setShown] = useState(false)
  if (!payment || isFinalState(payment.state)) return null
  return (
    <>
      <div className="z-chips">
        <Button intent="ghost" onClick={() => setShown(!isShown)}>
          {t(isShown ? 'own.hideCode' : 'own.showCode')}
        </Button>
      </div>
      {isShown && <PaymentCode text={payment.text} />}
    </>
  )
}
