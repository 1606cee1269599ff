// One field of an outside answer, whatever came: the wanted kind of value, or what stands for "not there".

import { isRecord } from './isRecord.ts'

/** A decimal text counts as its number; null is not known. */
export function asNumber(value: unknown): number | null {
  if (typeof value !== 'number' && (typeof value !== 'string' || value.trim() === '')) return null
  const number = Number(value)
  return Number.isFinite(number) ? number : null
}

export const asText = (value: unknown): string => (typeof value === 'string' ? value : '')

export const asRecord = (value: unknown): Record<string, unknown> => (isRecord(value) ? value : {})

export const asList = (value: unknown): readonly unknown[] => (Array.isArray(value) ? value : [])
