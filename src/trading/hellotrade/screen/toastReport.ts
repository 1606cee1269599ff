import { humanizeError } from '#app/i18n/humanizeError.ts'
import { toast } from '#app/ui/toast.ts'
import { ServiceRefusal } from '#lib/ServiceRefusal.ts'
import type { HelloTradeReport } from '#trading/hellotrade/core/records.ts'
import { priceText, sizeText } from '#trading/perps/screen/figures.ts'
import { perpsT } from '#trading/perps/texts.ts'

import { helloT as t } from './texts.ts'

export function toastReport({
  messageType,
  isBuy,
  instrument,
  quantity,
  price,
  cancelReason,
}: HelloTradeReport): void {
  switch (messageType) {
    case 'Executed': {
      const fill = { symbol: instrument, size: sizeText(quantity), price: priceText(price) }
      return toast(perpsT(isBuy ? 'toast.bought' : 'toast.sold', fill), 'positive', 5000)
    }
    case 'Cancelled': {
      if (!cancelReason || /user/i.test(cancelReason)) return undefined
      const reason = humanizeError(new ServiceRefusal('HelloTrade', cancelReason), '')
      return toast(t('hello.toast.cancelled', { instrument, reason }), 'info', 5000)
    }
    case 'Liquidation':
    case 'ManualLiquidation':
      return toast(
        instrument ? t('hello.toast.liquidated', { instrument }) : t('hello.toast.liquidatedAny'),
        'alert',
        8000,
      )
    case 'DepositMargin':
      return toast(t('hello.toast.depositSettled'), 'positive', 4000)
    case 'WithdrawMargin':
      return toast(t('hello.toast.withdrawSettled'), 'positive', 4000)
    default:
      return undefined
  }
}
