import { defineDictionary } from '#app/i18n/defineDictionary.ts'

export const { useT: useBootT } = defineDictionary({
  en: { 'main.framed': 'ZELVAR doesn’t open inside another page. Open it in a tab of its own.' },
  zh: { 'main.framed': 'ZELVAR 不会在其他网页里打开。在单独的标签页中打开它。' },
  ja: { 'main.framed': 'ZELVARはほかのページの中では開きません。新しいタブで開いてください。' },
  ko: { 'main.framed': 'ZELVAR는 다른 페이지 안에서 열리지 않아요. 새 탭에서 열어 주세요.' },
})
