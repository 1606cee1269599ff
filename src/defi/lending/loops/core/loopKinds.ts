import type { LoopMarket } from './LoopMarket.ts'

export const LOOP_KINDS = [
  'max-loop',
  'borrow-back',
  'loop-payout',
  'stable-loop',
  'fixed-loop',
  'stack',
] as const
export type LoopKind = (typeof LOOP_KINDS)[number]

export const KIND_FAMILIES: Readonly<Record<LoopKind, readonly LoopMarket['family'][]>> = {
  'max-loop': ['lst-mon'],
  'borrow-back': ['lst-mon'],
  'loop-payout': ['lst-mon'],
  'stable-loop': ['stable'],
  'fixed-loop': ['pt'],
  stack: ['lst-supply', 'lst-mon'],
}

/** The router takes it from the deposit. */
export const LOOP_FEE_BPS: Readonly<Record<LoopKind, number>> = {
  'max-loop': 75,
  'borrow-back': 75,
  'loop-payout': 75,
  'stable-loop': 25,
  'fixed-loop': 20,
  stack: 25,
}

export const isLeveraged = (kind: LoopKind): boolean => kind !== 'stack' && kind !== 'borrow-back'
