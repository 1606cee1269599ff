import { chainPartsT as t } from './texts.ts'

/** Why none of a coin can be sent. `amount` is null while its balance can't be read, and undefined before it was. */
export function whyNoSend(symbol: string, amount: bigint | number | null | undefined): string | undefined {
  if (amount === null) return t('sendStale', { symbol })
  return amount === undefined || amount > 0 ? undefined : t('receiveFirst', { symbol })
}
