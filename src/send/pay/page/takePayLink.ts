import { toast } from '#app/ui/toast.ts'
import { decodePayLink, type PayLinkPayload } from '#send/pay/core/payLink.ts'

import { payPageT as t } from './texts.ts'

/** Long enough to be read while the home screen is still arriving. */
const SHOWN_MS = 8000

/** A damaged link opens nothing, so the person is told. */
export function takePayLink(text: string): PayLinkPayload | null {
  const payload = decodePayLink(text)
  if (!payload) toast(t('payPage.damaged'), 'alert', SHOWN_MS)
  return payload
}
