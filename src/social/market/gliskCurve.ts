// The curve that the market contract follows, in ZELVAR with 18 decimals.

import { GLISK_PRESET_COUNT } from '#core/social/limits.ts'

const ZELVAR = 10n ** 18n

export interface GliskPreset {
  /** A name of the system's own, the same in every language. */
  readonly name: string
  /** By how much each copy costs more than the one before. */
  readonly base: bigint
}

/** By the number that the contract knows them by. */
export const GLISK_PRESETS = [
  { name: 'Gentle', base: 5n * ZELVAR },
  { name: 'Standard', base: 25n * ZELVAR },
  { name: 'Steep', base: 125n * ZELVAR },
] as const satisfies readonly GliskPreset[] & { length: typeof GLISK_PRESET_COUNT }

/** How many copies of one post there can ever be, as the sheet offers it. */
export const GLISK_CAP_CHOICES = [25, 100, 250, 1000] as const

/** What the market holds while `copies` are out. */
export function gliskCurveCost(preset: number, copies: number): bigint {
  const base = GLISK_PRESETS[preset]?.base
  if (base === undefined || !Number.isSafeInteger(copies) || copies < 0) throw new Error('bad curve point')
  const s = BigInt(copies)
  return base * (9n * s + (s * (s + 1n)) / 2n)
}

/** The price of one copy, counted from 1. */
export function gliskStepPrice(preset: number, copy: number): bigint {
  return gliskCurveCost(preset, copy) - gliskCurveCost(preset, copy - 1)
}
