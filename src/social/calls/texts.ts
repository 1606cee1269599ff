/*
 * Holds the two refusals of `makeCall` under the same keys in four languages, and exports the
 * function that looks them up.
 */
import { defineDictionary } from '#app/i18n/defineDictionary.ts'

export const { t: callT } = defineDictionary({
  en: {
    'calls.notAddress': 'That is not a token address.',
    'calls.noToken': 'There is no token at that address on Monad.',
  },
  zh: {
    'calls.notAddress': '这不是代币地址。',
    'calls.noToken': 'Monad 上这个地址没有代币。',
  },
  ja: {
    'calls.notAddress': 'これはトークンのアドレスではありません。',
    'calls.noToken': 'Monadのこのアドレスにトークンはありません。',
  },
  ko: {
    'calls.notAddress': '토큰 주소가 아니에요.',
    'calls.noToken': 'Monad의 이 주소에는 토큰이 없어요.',
  },
})
