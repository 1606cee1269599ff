import { defineDictionary } from '#app/i18n/defineDictionary.ts'

export const { t } = defineDictionary({
  en: {
    tokens: 'tokens',
    upTo: 'up to {amount}',
    rawUnits: '{raw} (raw units)',
    leavesFirst: 'Leaves at first',
    goesTo: 'Goes to',
    noChange: 'No change',
    closed: '{change} (account closed)',
    created: '{change} (new account)',
  },
  zh: {
    tokens: '代币',
    upTo: '最多 {amount}',
    rawUnits: '{raw}（最小单位）',
    leavesFirst: '先转出',
    goesTo: '收款人',
    noChange: '没有变动',
    closed: '{change}（账户关闭）',
    created: '{change}（新账户）',
  },
  ja: {
    tokens: 'トークン',
    upTo: '最大{amount}',
    rawUnits: '{raw}（最小単位）',
    leavesFirst: 'まず出る額',
    goesTo: '受取人',
    noChange: '変化なし',
    closed: '{change}（アカウントを閉鎖）',
    created: '{change}（新しいアカウント）',
  },
  ko: {
    tokens: '토큰',
    upTo: '최대 {amount}',
    rawUnits: '{raw}(최소 단위)',
    leavesFirst: '먼저 나가는 금액',
    goesTo: '받는 사람',
    noChange: '변동 없음',
    closed: '{change}(계정 닫힘)',
    created: '{change}(새 계정)',
  },
})
