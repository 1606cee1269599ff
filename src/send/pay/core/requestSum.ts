import { formatUsd } from '#lib/format/usd.ts'

/** "$12.50" for 12.5, and every digit of a finer sum. */
export const requestSum = (amount: string): string =>
  /\.\d{3}/.test(amount) ? `$${amount}` : formatUsd(Number(amount))
