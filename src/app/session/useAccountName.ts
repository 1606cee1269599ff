import { defineDictionary } from '#app/i18n/defineDictionary.ts'
import type { WalletAccount } from '#keyring/core/walletAccount.ts'

const { t, useT } = defineDictionary({
  en: { account: 'Account {number}', imported: 'Imported {number}' },
  zh: { account: '账户 {number}', imported: '导入的账户 {number}' },
  ja: { account: 'アカウント{number}', imported: 'インポート{number}' },
  ko: { account: '계정 {number}', imported: '가져온 계정 {number}' },
})

type Named = Pick<WalletAccount, 'kind' | 'name'>

const numberIn = ({ kind, name }: Named) =>
  (kind === 'hd' ? /^Account (\d+)$/ : /^Imported (\d+)$/).exec(name)?.[1]

const nameIn =
  (texts: typeof t) =>
  (account: Named): string => {
    const number = numberIn(account)
    return number ? texts(account.kind === 'hd' ? 'account' : 'imported', { number }) : account.name
  }

/** An account's name for the screen. The key ring numbers accounts in English; any other name stays. */
export const useAccountName = (): ((account: Named) => string) => nameIn(useT())

/** The same outside a component. */
export const accountName = nameIn(t)

/** The name that the person gave it. Others can make nothing of "Account 1". */
export const givenName = (account: Named): string | undefined =>
  numberIn(account) ? undefined : account.name
