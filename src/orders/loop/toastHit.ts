import { toast, type ToastAct } from '#app/ui/toast.ts'
import type { Hit } from '#orders/engine/ordersHost.ts'
import { isDue } from '#orders/rules/core/orderRule.ts'

const OFFER_MS = 60_000
/** Home keeps it. */
const DUE_MS = 5000

/** A hit stays in sight for a minute; a purchase that is due as planned only for as long as it takes to read. */
export function toastHit(
  title: string,
  tone: 'positive' | 'alert',
  hit: Pick<Hit, 'rule'> | undefined,
  act?: ToastAct,
): void {
  const isPlanned = hit !== undefined && isDue(hit.rule)
  toast(title, isPlanned ? 'info' : tone, isPlanned ? DUE_MS : OFFER_MS, act)
}
