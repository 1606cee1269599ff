import { asNumber, asRecord } from '#lib/asValue.ts'

/** What went into one owner's loop and what was paid out at its openings, in debt tokens. */
export interface LoopBasis {
  readonly deposited: number
  readonly withdrawn: number
  readonly since: number
  /** Where several loops share one debt, and all of its openings are known. */
  readonly borrowed?: number
}

export function basisOf(stored: unknown): LoopBasis | undefined {
  const { deposited, withdrawn, since, borrowed } = asRecord(stored)
  if (typeof deposited !== 'number' || deposited <= 0) return undefined
  const basis = { deposited, withdrawn: asNumber(withdrawn) ?? 0, since: asNumber(since) ?? 0 }
  return typeof borrowed === 'number' && borrowed >= 0 ? { ...basis, borrowed } : basis
}

const counted = (amount: number) => (Number.isFinite(amount) && amount > 0 ? amount : 0)

export const addToBasis = (
  basis: LoopBasis | undefined,
  deposited: number,
  withdrawn: number,
  now: number,
  borrowed?: number,
): LoopBasis => {
  const before = basis ? basis.borrowed : 0
  return {
    deposited: (basis?.deposited ?? 0) + counted(deposited),
    withdrawn: (basis?.withdrawn ?? 0) + counted(withdrawn),
    since: basis?.since ?? now,
    ...(before !== undefined && borrowed !== undefined && { borrowed: Math.max(0, before + borrowed) }),
  }
}

export function loopProfit(basis: LoopBasis | undefined, equity: number) {
  if (!basis || !(basis.deposited > 0) || !Number.isFinite(equity)) return undefined
  const staked = basis.deposited - basis.withdrawn
  const amount = equity - staked
  return { amount, pct: amount / (staked > 0 ? staked : basis.deposited) }
}
