import { afterEach, expect, test } from 'vitest'

import { useLocaleStore } from '#app/i18n/defineDictionary.ts'

import { GuardRefusal } from './core/GuardRefusal.ts'
import { hazardText, refusalText } from './wording.ts'

afterEach(() => useLocaleStore.setState({ locale: 'en' }))

const [mine, theirs] = [
  '7xKXtg2CW87d97TXJSDpbD5jBkheTqA83TZRuJosgAsU',
  'Vote111111111111111111111111111111111111111',
]

test.each([
  [
    hazardText({ is: 'close', subject: mine, to: undefined }),
    'It closes your token account 7xKX…gAsU and sends what is in it to another account.',
  ],
  [
    hazardText({ is: 'approve', to: theirs }),
    'It lets Vote…1111 spend tokens from your account later, without asking you.',
  ],
  [
    hazardText({ is: 'stakeMoveOf', subject: mine }),
    "It moves stake out of your stake account 7xKX…gAsU into an account ZELVAR couldn't read.",
  ],
])('accounts are named as far as they are known: %#', (text, sentence) => {
  expect(text).toBe(sentence)
})

test('what a refusal names is in the same language', () => {
  useLocaleStore.setState({ locale: 'zh' })
  const what = { is: 'unknownProgram', what: '7xKX…gAsU' } as const
  expect(refusalText(new GuardRefusal('unknown', { what }))).toBe(
    '已拒绝签名：这个版本的 ZELVAR 不完全了解这条路径会做什么：ZELVAR 不认识的程序（7xKX…gAsU）。',
  )
})
