/*
 * Holds the words around copying an address in four languages and hands them out through the hook
 * `useAddressBlockT`. The same three keys stand in each language.
 */
import { defineDictionary } from '#app/i18n/defineDictionary.ts'

export const { useT: useAddressBlockT } = defineDictionary({
  en: {
    'block.copiedToast': 'Address copied',
    'block.copied': 'Copied',
    'block.copy': 'Copy address',
  },
  zh: {
    'block.copiedToast': '地址已复制',
    'block.copied': '已复制',
    'block.copy': '复制地址',
  },
  ja: {
    'block.copiedToast': 'アドレスをコピーしました',
    'block.copied': 'コピーしました',
    'block.copy': 'アドレスをコピー',
  },
  ko: {
    'block.copiedToast': '주소를 복사했어요',
    'block.copied': '복사했어요',
    'block.copy': '주소 복사',
  },
})
