import { defineDictionary } from '#app/i18n/defineDictionary.ts'
import { parseAmount } from '#lib/amounts/baseUnits.ts'
import { UserError } from '#lib/UserError.ts'

const { t } = defineDictionary({
  en: { unreadable: 'Enter an amount', tooFine: 'This token has {decimals} decimal places' },
  zh: { unreadable: '输入数量', tooFine: '这个代币最多 {decimals} 位小数' },
  ja: { unreadable: '数量を入力してください', tooFine: 'このコインは小数点以下{decimals}桁までです' },
  ko: { unreadable: '수량을 입력해 주세요', tooFine: '이 코인은 소수점 아래 {decimals}자리까지예요' },
})

/** The base units of a typed amount, 0 for an empty field. Throws a sentence for any other text. */
export function typedAmount(text: string, decimals: number): bigint {
  const raw = parseAmount(text, decimals)
  if (typeof raw === 'bigint') return raw
  if (raw === 'empty') return 0n
  throw new UserError(raw === 'tooFine' ? t('tooFine', { decimals }) : t('unreadable'))
}
