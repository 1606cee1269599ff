import { defineDictionary } from '#app/i18n/defineDictionary.ts'
import type { LeavingNote } from '#app/session/LeavingNote.ts'
import { ordersKeys } from '#config/storageKeys/orders.ts'
import type { WalletAccount } from '#keyring/core/walletAccount.ts'
import { readLocalList } from '#lib/localList.ts'

import { allRules } from './rules/allRules.ts'
import { isFinished } from './rules/core/ruleState.ts'

const { t } = defineDictionary({
  en: {
    rules: 'Your stops, limits and recurring buys end with the wallet: {coins}.',
    someRules: 'Your stops, limits and recurring buys end with the wallet.',
    alerts: 'Your price alerts end, too.',
  },
  zh: {
    rules: '止损、限价单和定投会随钱包一起停止：{coins}。',
    someRules: '止损、限价单和定投会随钱包一起停止。',
    alerts: '价格提醒也会停止。',
  },
  ja: {
    rules: '損切り、指値注文、積立はウォレットと一緒に終わります：{coins}。',
    someRules: '損切り、指値注文、積立はウォレットと一緒に終わります。',
    alerts: '価格アラートも終わります。',
  },
  ko: {
    rules: '손절, 지정가 주문, 모으기는 지갑과 함께 끝나요: {coins}.',
    someRules: '손절, 지정가 주문, 모으기는 지갑과 함께 끝나요.',
    alerts: '가격 알림도 끝나요.',
  },
})

/** A locked wallet doesn't tell what it holds. */
export async function goesWithWallet(accounts: readonly WalletAccount[]): Promise<LeavingNote[]> {
  const coins = [
    ...new Set((await allRules()).flatMap((rule) => (isFinished(rule) ? [] : [rule.subject.symbol]))),
  ].join(', ')
  return [
    ...(coins
      ? [{ tone: 'bad', text: accounts.length > 0 ? t('rules', { coins }) : t('someRules') } as const]
      : []),
    ...(readLocalList(ordersKeys.armedWatches).length > 0
      ? [{ tone: 'wait', text: t('alerts') } as const]
      : []),
  ]
}
