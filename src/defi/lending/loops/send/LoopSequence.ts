import type { LoopKind } from '#defi/lending/loops/core/loopKinds.ts'
import type { LoopMarket } from '#defi/lending/loops/core/LoopMarket.ts'

import type { LoopSend } from './sendLoopCalls.ts'

/** What has to stay for network fees. A post-quantum account's operations are larger. */
export const gasReserveMon = (isPq = false): number => (isPq ? 1.5 : 0.5)

export interface ChosenLoop {
  readonly kind: LoopKind
  readonly market: LoopMarket
  readonly leverage: number
  /** In debt tokens. */
  readonly equity: number
  readonly borrowShare?: number | undefined
}

export interface LoopSequence<Plan> {
  readonly plan: () => Promise<Plan>
  /** Prices age: whether a plan has to be made anew, and whether the new one needs a new yes. */
  readonly requote: {
    readonly isStale: (plan: Plan) => boolean
    readonly isWorse: (fresh: Plan, old: Plan) => boolean
  }
  readonly send: (plan: Plan) => LoopSend
}

const PLAN_MAX_AGE_MS = 30_000

export const isPlanStale = ({ quotedAt }: { readonly quotedAt: number }): boolean =>
  Date.now() - quotedAt > PLAN_MAX_AGE_MS

/** By more than a thousandth. */
export const fell = (fresh: bigint, old: bigint): boolean => fresh * 1_000n < old * 999n
