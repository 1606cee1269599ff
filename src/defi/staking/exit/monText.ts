import { formatUnitsText } from '#defi/core/unitsText.ts'

export const monText = (wei: bigint, shown = 4): string => `${formatUnitsText(wei, 18, shown)} MON`
