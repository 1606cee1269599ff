import { defineDictionary } from '#app/i18n/defineDictionary.ts'

export const { useT: useIdentityT } = defineDictionary({
  en: {
    'identity.password': 'Wallet password',
  },
  zh: {
    'identity.password': '钱包密码',
  },
  ja: {
    'identity.password': 'ウォレットのパスワード',
  },
  ko: {
    'identity.password': '지갑 비밀번호',
  },
})
