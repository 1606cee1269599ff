import { defineDictionary } from '#app/i18n/defineDictionary.ts'
import { formatAmount } from '#lib/format/amount.ts'

import { spendableAfterReserve } from '#core/chains/gasReserve.ts'

const texts = defineDictionary({
  en: { 'amounts.reserve': '{amount} {symbol} stays for network fees.' },
  zh: { 'amounts.reserve': '保留 {amount} {symbol} 用于支付网络费。' },
  ja: { 'amounts.reserve': 'ネットワーク手数料のために{amount} {symbol}を残します。' },
  ko: { 'amounts.reserve': '네트워크 수수료로 {amount} {symbol}만큼 남겨 둬요.' },
})

/** Says how much "max" holds back. Empty when that is nothing. */
export function gasReserveNote(chainId: string, token: string, balance: number, symbol: string): string {
  const held = balance - spendableAfterReserve(chainId, token, balance)
  return held > 0 ? texts.t('amounts.reserve', { amount: formatAmount(held, 6), symbol }) : ''
}
