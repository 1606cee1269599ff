export interface TickReport {
  evaluated: number
  fired: number
  ran: number
  alerted: number
  failed: number
  /** Among the evaluated: no market names a price now, so they can't hit. */
  unpriced: number
  /** When the first of them last had one, as far as this page knows. */
  unpricedSince?: number
  /** In dollars, by `priceKey`: what the rules were judged by. */
  prices?: Readonly<Record<string, number>>
}

/** Makes one pass. While one is running, in this tab or another, a second gives no report. */
export type OrdersTick = () => Promise<TickReport | undefined>

export const EMPTY_REPORT: TickReport = {
  evaluated: 0,
  fired: 0,
  ran: 0,
  alerted: 0,
  failed: 0,
  unpriced: 0,
}
const INTERVAL_MS = 15_000
/** Who comes back this soon finds what the last pass found. */
const FRESH_MS = 3000

let tick: OrdersTick | undefined
let timer: ReturnType<typeof setInterval> | undefined
let begunAt = 0
let last: { at: number; report: TickReport | undefined } = { at: 0, report: undefined }

/** Its code may come after the loop has begun, which then doesn't wait for its next turn. */
export function setOrdersEngine(engine: OrdersTick | undefined): void {
  tick = engine
  if (timer !== undefined) passQuietly()
}

export async function onTick(): Promise<TickReport | undefined> {
  if (!tick) return last.report
  const at = (begunAt = Date.now())
  const report = await tick()
  if (report) last = { at, report }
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

/** When the last pass that succeeded began, and what it found. */
export const lastOrdersTick = (): { at: number; report: TickReport | undefined } => last

function passWhenSeen(): void {
  if (document.visibilityState === 'visible' && Date.now() - begunAt > FRESH_MS) passQuietly()
}

/** The next pass tries again. */
function passQuietly(): void {
  onTick().catch(() => undefined)
}
