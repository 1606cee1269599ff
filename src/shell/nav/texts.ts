import { defineDictionary } from '#app/i18n/defineDictionary.ts'

export const { useT: useNavT } = defineDictionary({
  en: { 'nav.main': 'Sections', 'header.lock': 'Lock' },
  zh: { 'nav.main': '栏目', 'header.lock': '锁定' },
  ja: { 'nav.main': 'メニュー', 'header.lock': 'ロック' },
  ko: { 'nav.main': '메뉴', 'header.lock': '잠금' },
})
