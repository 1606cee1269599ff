import { defineDictionary } from '#app/i18n/defineDictionary.ts'

export const { useT: useNavT } = defineDictionary({
  en: {
    'nav.main': 'Sections',
    'header.guide': 'Guide',
    'header.guideTitle': 'What the wallet does, and how',
    'header.lock': 'Lock',
  },
  zh: {
    'nav.main': '栏目',
    'header.guide': '指南',
    'header.guideTitle': '钱包能做什么，怎么做',
    'header.lock': '锁定',
  },
  ja: {
    'nav.main': 'メニュー',
    'header.guide': 'ガイド',
    'header.guideTitle': 'ウォレットでできることと、その方法',
    'header.lock': 'ロック',
  },
  ko: {
    'nav.main': '메뉴',
    'header.guide': '가이드',
    'header.guideTitle': '지갑으로 할 수 있는 일과 방법',
    'header.lock': '잠금',
  },
})
