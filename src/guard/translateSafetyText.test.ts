/*
 * Checks that English safety sentences are translated through the templates in `SENTENCES`, nested
 * ones included, and that text which fits none comes back unchanged. The locale lives in a shared
 * store, so each test sets its own and a hook puts English back.
 */
import { afterEach, expect, test } from 'vitest'

import { useLocaleStore } from '#app/i18n/defineDictionary.ts'

import { SENTENCES } from './solana/core/sentences.ts'
import { t } from './solana/texts.ts'
import { translateSafetyText } from './translateSafetyText.ts'

afterEach(() => useLocaleStore.setState({ locale: 'en' }))

test.each([
  [
    '#2: Refusing to sign: this swap charges a 1.5% platform fee.',
    '#2: 已拒绝签名：这次兑换要收 1.5% 的平台费。',
  ],
  [
    'It closes your token account 7xKX…9AsU and sends what is in it to another account.',
    '它会关闭你的代币账户 7xKX…9AsU，并把里面的资金转给 另一个账户。',
  ],
  [
    "ZELVAR couldn't simulate this transaction, so it won't sign it — try again or switch RPC in Settings. (Couldn't simulate this transaction (HTTP 429); it needs a simulation because of a program ZELVAR doesn't know (7xKX…9AsU))",
    '无法试运行这笔交易，所以不会签名。可以重试，或在设置里更换节点。（无法试运行这笔交易 (HTTP 429)；需要试运行的原因：ZELVAR 不认识的程序（7xKX…9AsU））',
  ],
])('sentences inside sentences are translated too: %#', (english, chinese) => {
  expect(translateSafetyText(english)).toBe(english)
  useLocaleStore.setState({ locale: 'zh' })
  expect(translateSafetyText(english)).toBe(chinese)
})

// The last text has 18 + 700 characters, more than the limit of 700, so no template is tried on
// it.
test.each([
  '',
  '#12: something else (entirely)',
  'Loads accounts from two lookup tables — resolved on-chain for this check.',
  'It fails in simulation: no full stop',
  `Refusing to sign: ${'x'.repeat(700)}`,
])('any other text stays as it came: %#', (text) => {
  useLocaleStore.setState({ locale: 'ja' })
  expect(translateSafetyText(text)).toBe(text)
})

test("no sentence is taken for another's template", () => {
  useLocaleStore.setState({ locale: 'ko' })
  const say = t as (key: string, values: Record<string, string>) => string
  // Each slot is filled with the offset of its placeholder: 'a {x} b {y}' becomes 'a 2 b 8'.
  // Digits suit the digit-only slots as well as the free ones, and different values would reveal
  // swapped slots.
  for (const [key, template] of Object.entries(SENTENCES)) {
    const values: Record<string, string> = {}
    const english = template.replace(
      /\{(\w+)\}/g,
      (_, name: string, at: number) => (values[name] = String(at)),
    )
    // The key is the assertion's message, so a failure names the template that was mistaken.
    expect(translateSafetyText(english), key).toBe(say(key, values))
  }
})
