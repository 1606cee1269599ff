import { defineDictionary } from '#app/i18n/defineDictionary.ts'
import type { WalletAccount } from '#keyring/core/walletAccount.ts'

const { useT } = defineDictionary({
  en: { account: 'Account {number}' },
  zh: { account: '账户 {number}' },
  ja: { account: 'アカウント{number}' },
  ko: { account: '계정 {number}' },
})

/** An account's name for the screen. The key ring numbers derived accounts in English; an imported key keeps its name. */
export function useAccountName(): (account: Pick<WalletAccount, 'kind' | 'name'>) => string {
  const t = useT()
  return ({ kind, name }) => {
    const number = kind === 'hd' ? /^Account (\d+)$/.exec(name)?.[1] : undefined
    return number ? t('account', { number }) : name
  }
}
