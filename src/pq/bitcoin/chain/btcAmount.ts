import { amountText, parseAmount } from '#lib/amounts/baseUnits.ts'

export function formatSats(value: bigint | number | string): string {
  return amountText(BigInt(value), 8)
}

/** Typed BTC in satoshis. Nothing for what is no amount that could exist. */
export function parseBtcAmount(text: string): bigint | undefined {
  const sats = parseAmount(text, 8)
  return typeof sats === 'bigint' && sats < 10n ** 16n ? sats : undefined
}
