/*
 * Holds, in four languages, the message for a wallet signature that fails its check before
 * publishing.
 */
import { defineDictionary } from '#app/i18n/defineDictionary.ts'

export const { t: pnlT } = defineDictionary({
  en: { notVerified: 'That signature did not verify, so nothing was published.' },
  zh: { notVerified: '签名核对不通过，所以没有发布。' },
  ja: { notVerified: '署名を確認できなかったため、公開していません。' },
  ko: { notVerified: '서명을 확인할 수 없어서 공개하지 않았어요.' },
})
