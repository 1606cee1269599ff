import { formatUnixTime } from '#lib/format/time.ts'

import { isClaimable, type PayLinkStatus } from './escrow.ts'
import { linkT as t } from './texts.ts'

export function payLinkStatusText(status: PayLinkStatus, expiresAt: number): string {
  if (status !== 'open') return t(`status.${status}`)
  return isClaimable({ status, expiresAt })
    ? t('status.open', { date: formatUnixTime(expiresAt) })
    : t('status.expired')
}
