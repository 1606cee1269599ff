import { defineDictionary } from '#app/i18n/defineDictionary.ts'

export const { useT: useIdentityT } = defineDictionary({
  en: {
    'identity.password': 'Wallet password',
    'identity.wrong': 'That password doesn’t open this wallet.',
  },
  zh: {
    'identity.password': '钱包密码',
    'identity.wrong': '密码不对，再试一次。',
  },
  ja: {
    'identity.password': 'ウォレットのパスワード',
    'identity.wrong': 'パスワードが違います。',
  },
  ko: {
    'identity.password': '지갑 비밀번호',
    'identity.wrong': '비밀번호가 맞지 않아요.',
  },
})
