import { defineDictionary } from '#app/i18n/defineDictionary.ts'

export const { t } = defineDictionary({
  en: {
    tokens: 'tokens',
    upTo: 'up to {amount}',
    rawUnits: '{raw} (raw units)',
    goesTo: 'Goes to',
  },
  zh: {
    tokens: '代币',
    upTo: '最多 {amount}',
    rawUnits: '{raw}（最小单位）',
    goesTo: '收款人',
  },
  ja: {
    tokens: 'トークン',
    upTo: '最大{amount}',
    rawUnits: '{raw}（最小単位）',
    goesTo: '受取人',
  },
  ko: {
    tokens: '토큰',
    upTo: '최대 {amount}',
    rawUnits: '{raw}(최소 단위)',
    goesTo: '받는 사람',
  },
})
