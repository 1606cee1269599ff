import { amountText, parseAmount } from '#lib/amounts/baseUnits.ts'
import { plainAmountText } from '#lib/amounts/displayNumber.ts'

/** In place of an amount: withdraw or repay everything, with the interest up to the block that does it. */
export const ALL = 'all'

/** Digits that the token doesn't have are cut off. */
export function toUnits(text: string, decimals: number): bigint | undefined {
  const cut = text
    .trim()
    .replace(
      /^(\d*)\.(\d+)$/,
      (_, whole: string, fraction: string) => `0${whole}.${fraction.slice(0, decimals)}`,
    )
  const units = parseAmount(cut, decimals)
  return typeof units === 'bigint' ? units : undefined
}

/** What repaying everything needs and approves: room for 0.05% of interest until it lands. */
export const repayAllAmount = (debt: bigint): bigint => debt + debt / 2000n + 1n

/** The number in an amount field; 0 for "all" and for what is no number. */
export const valueOf = (text: string): number => Number(text) || 0

/** Whether the text names something, and no more than `most` base units. */
export function fitsInto(text: string, decimals: number, most: bigint): boolean {
  return valueOf(text) > 0 && (toUnits(text, decimals) ?? most + 1n) <= most
}

/** Stays 0.1% under the limit, which moves with prices and interest. */
export function borrowMaxText(limit: number, decimals: number): string {
  return plainAmountText(Number((limit * 0.999).toPrecision(6)), decimals)
}

export function repayMaxText(debt: bigint, wallet: bigint, decimals: number): string {
  const coversAll = wallet * 10_000n >= debt * 10_006n && wallet >= repayAllAmount(debt)
  return coversAll ? ALL : amountText(wallet < debt ? wallet : debt, decimals)
}

export function withdrawMaxText(most: number, supplied: number, decimals: number): string {
  return most >= supplied ? ALL : plainAmountText(most, decimals)
}
