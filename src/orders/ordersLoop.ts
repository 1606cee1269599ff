// When the conditional orders are looked at while the app is open. What that means is the engine's: it hangs itself in
// here, and until then there is nothing to drive.

import { isModalOpen } from '#app/session/modalHolds.ts'
import type { PortfolioRow, PortfolioToken } from '#portfolio/core/portfolio.ts'

/** What one look at the orders came to, in counts. */
export interface OrdersReport {
  evaluated: number
  fired: number
  ran: number
  alerted: number
  failed: number
}

/** Makes one pass. While one is running another gives the empty report. */
export type OrdersTick = () => Promise<OrdersReport>

const NOTHING: OrdersReport = { evaluated: 0, fired: 0, ran: 0, alerted: 0, failed: 0 }
const INTERVAL_MS = 15_000
/** Who comes back this soon finds what the last pass found. */
const FRESH_MS = 3000

let tick: OrdersTick | undefined
let timer: ReturnType<typeof setInterval> | undefined
let last: { at: number; report: OrdersReport | undefined } = { at: 0, report: undefined }

/** Its code may come after the loop has begun, which then doesn't wait for its next turn. */
export function setOrdersEngine(engine: OrdersTick | undefined): void {
  tick = engine
  if (timer !== undefined) passQuietly()
}

/** One pass now, for the timer, the phone's background service and whoever asks. An open sheet has priority. */
export async function onTick(): Promise<OrdersReport> {
  if (!tick || isModalOpen()) return last.report ?? NOTHING
  last = { ...last, at: Date.now() }
  const report = await tick()
  last = { ...last, report }
  return report
}

/** Also looks at once, and whenever the page is seen again. */
export function startOrdersLoop(intervalMs = INTERVAL_MS): void {
  if (timer !== undefined) return
  timer = setInterval(passQuietly, intervalMs)
  document.addEventListener('visibilitychange', passWhenSeen)
  passQuietly()
}

export function stopOrdersLoop(): void {
  clearInterval(timer)
  timer = undefined
  document.removeEventListener('visibilitychange', passWhenSeen)
}

export const ordersLoopRunning = (): boolean => timer !== undefined

/** When the last pass began, and what the last one that succeeded found. */
export const lastOrdersTick = (): { at: number; report: OrdersReport | undefined } => last

function passWhenSeen(): void {
  if (document.visibilityState === 'visible' && Date.now() - last.at > FRESH_MS) passQuietly()
}

/** The next pass tries again. */
function passQuietly(): void {
  onTick().catch(() => undefined)
}

/** What the form of an order begins with. */
export interface OrderPrefill {
  subject: { venue: 'spot' } & Pick<PortfolioToken, 'chainId' | 'symbol' | 'decimals'> & { token: string }
  /** The price of one in dollars now. */
  current?: number
  kind: 'stop'
}

/** A stop for a holding, at the price of now. */
export function prefillForRow({ chainId, token, usd, ui }: PortfolioRow): OrderPrefill {
  const { address, symbol, decimals } = token
  return {
    subject: { venue: 'spot', chainId, token: address, symbol, decimals },
    ...(usd && ui && { current: usd / ui }),
    kind: 'stop',
  }
}
