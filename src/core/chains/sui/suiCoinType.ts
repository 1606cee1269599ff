export const SUI_COIN_TYPE = '0x2::sui::SUI'
export const SUI_DECIMALS = 9
/** One SUI. */
export const SUI_MIST = 10n ** 9n

/** For comparing only: addresses lose their leading zeros, also inside type parameters, and case is dropped. */
export function normalizeSuiId(text: string): string {
  return text.replace(/0x0+(?=[0-9a-f])/gi, '0x').toLowerCase()
}

export const isSuiNative = (coinType: string): boolean =>
  normalizeSuiId(coinType) === normalizeSuiId(SUI_COIN_TYPE)
