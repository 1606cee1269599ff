import type { ComponentProps } from 'react'

import { ReceiptLink } from '#app/ui/ReceiptLink.tsx'
import { WarningBox } from '#app/ui/WarningBox.tsx'
import { shortAddress } from '#lib/format/address.ts'

import { useSendPanelsT } from './texts.ts'
import type { OpenPayment } from './useOpenPayments.ts'

export function OpenPaymentsWarning({
  payments,
  explorerUrl,
  agree,
}: Pick<ComponentProps<typeof WarningBox>, 'agree'> & {
  payments: readonly OpenPayment[]
  explorerUrl: (hash: string) => string
}) {
  const t = useSendPanelsT()
  if (payments.length === 0) return null
  return (
    <WarningBox
      title={t(payments.every((one) => one.hasArrived) ? 'open.arrivedTitle' : 'open.title')}
      agree={agree}
    >
      {payments.map(({ id, sum, to, hash, hasArrived }) => (
        <p key={id}>
          {t(hasArrived ? 'open.arrived' : 'open.payment', { sum, to: shortAddress(to) })}{' '}
          <ReceiptLink hash={hash} href={explorerUrl(hash)} />
        </p>
      ))}
    </WarningBox>
  )
}
