import { useCommonT } from '#app/i18n/common.ts'
import { useBusyClose } from '#app/session/useBusyClose.ts'
import { BigButton } from '#app/ui/BigButton.tsx'
import { BottomSheet } from '#app/ui/BottomSheet.tsx'
import { ConfirmButton } from '#app/ui/ConfirmButton.tsx'
import { Footer } from '#app/ui/Footer.tsx'
import { ONECLICK_DIRECT } from '#config/deployment/intents.ts'
import { type IntentsOrder, isDone } from '#intents/core/intentsOrder.ts'
import type { IntentsLedger } from '#intents/intentsLedger.ts'
import { OrderCard } from '#intents/screens/OrderCard.tsx'
import { useOrderPayment } from '#intents/screens/useOrderPayment.ts'
import { Working } from '#intents/screens/Working.tsx'
import type { Payer } from '#intents/payIntentsDeposit.ts'
import type { WalletAccount } from '#keyring/core/walletAccount.ts'

import { useFundingT } from './texts.ts'

/** Pays a new order, once, and follows it until the MON is there. */
export function FundingOrder({
  account,
  ledger,
  order,
  label,
  payer,
  mostFee,
  onAnother,
  onClose,
}: {
  account: WalletAccount
  ledger: IntentsLedger
  order: IntentsOrder
  /** Who gets the MON. */
  label: string
  /** None for an order of an earlier visit, which is only followed. */
  payer: Payer | undefined
  /** What the review showed of the network fee. */
  mostFee: bigint | undefined
  onAnother: () => void
  onClose: () => void
}) {
  const t = useFundingT()
  const common = useCommonT()
  const { pay, doing, problem, fee } = useOrderPayment({
    account,
    ledger,
    order,
    payer,
    atOnce: payer !== undefined,
    mostFee,
    base: ONECLICK_DIRECT,
  })
  const close = useBusyClose(onClose, doing !== undefined)
  const isUnpaid = payer !== undefined && !order.depositTx && order.status === 'PENDING_DEPOSIT'
  const ended = isDone(order)
  return (
    <BottomSheet title={t('st.fund.title', { label })} onClose={close}>
      <OrderCard order={{ ...order, recipient: label }} problem={problem} fee={fee} />
      {doing ? (
        <Working label={doing} />
      ) : (
        <Footer note={!ended && order.depositTx !== undefined && t('st.fund.waitingMon')}>
          {isUnpaid && (
            <ConfirmButton about={[problem?.why]} onClick={pay}>
              {t('st.fund.again')}
            </ConfirmButton>
          )}
          {(ended || isUnpaid) && order.status !== 'SUCCESS' && (
            <BigButton variant="ghost" onClick={onAnother}>
              {t('st.fund.newOrder')}
            </BigButton>
          )}
          <BigButton variant={order.status === 'SUCCESS' ? 'primary' : 'plain'} onClick={close}>
            {common(order.status === 'SUCCESS' ? 'act.done' : 'act.close')}
          </BigButton>
        </Footer>
      )}
    </BottomSheet>
  )
}
