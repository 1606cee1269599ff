import { TransientRouteError } from '#chains/errors.ts'
import { pause } from '#lib/pause.ts'

const SPACING_MS = 1100
const LONGEST_WAIT_MS = 3000

/** 0x's Solana and cross-chain APIs share a rate limit of about one call a second. */
export class ZeroExPacing {
  private nextFreeMs = 0

  /** Waits for the next free slot. Throws "throttled" when that is too far away to be of use to a quote. */
  async takeSlot(provider: string): Promise<void> {
    const now = performance.now()
    const waitMs = Math.max(0, this.nextFreeMs - now)
    if (waitMs > LONGEST_WAIT_MS) throw new TransientRouteError(provider, 'throttled')
    this.nextFreeMs = now + waitMs + SPACING_MS
    if (waitMs > 0) await pause(waitMs)
  }
}

/** One for the whole page. */
export const zeroExPacing = new ZeroExPacing()
