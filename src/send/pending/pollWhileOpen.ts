import { GONE_POLL_MS, pendingPollDelayMs } from '#chains/evm/pendingOutcome.ts'
import type { PaymentLook } from '#chains/lookAtPayment.ts'

import { isEnded, isGone } from './shownPayments.ts'

/** Looks at ever longer intervals while nothing changes, and not at all while nobody sees the page. */
export function pollWhileOpen(
  checkStatus: () => Promise<ReadonlyMap<string, PaymentLook>>,
  onProgress: (found: ReadonlyMap<string, PaymentLook>) => void,
): () => void {
  let timer: ReturnType<typeof setTimeout>
  let open = true
  let looking = false
  let unchanged = 0
  let allGone = false
  let last = ''
  const poll = async () => {
    if (looking || document.hidden) return
    looking = true
    const found = await checkStatus()
    looking = false
    if (!open) return
    const seen = JSON.stringify([...found])
    unchanged = seen === last ? unchanged + 1 : 0
    last = seen
    const rest = [...found.values()].filter((look) => !isEnded(look))
    allGone = rest.length > 0 && rest.every(isGone)
    onProgress(found)
  }
  const again = async () => {
    await poll()
    if (open) timer = setTimeout(() => void again(), allGone ? GONE_POLL_MS : pendingPollDelayMs(unchanged))
  }
  const seen = () => {
    if (document.hidden) return
    unchanged = 0
    void poll()
  }
  void again()
  document.addEventListener('visibilitychange', seen)
  return () => {
    open = false
    clearTimeout(timer)
    document.removeEventListener('visibilitychange', seen)
  }
}
