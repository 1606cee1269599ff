/*
 * Throws the controller's own failures and a few handmade ones at `kovraErrorText` and
 * `localizeKovraText`, and checks what comes out in Japanese or Chinese. It also sends a failure
 * through JSON and back, to see that it can still be worded afterwards.
 */
import { expect, test } from 'vitest'

import { memoryChain } from '#passwords/core/testing/memoryChain.ts'
import { testController } from '#passwords/testing/testController.ts'
import { WALLET_PHRASE } from '#passwords/testing/testPlatform.ts'

import { idleTimeText } from './autoLock.ts'
import { DeviceKeyMissing, RecoveryPendingError, RelayError } from './errors.ts'
import { kovraErrorText } from './kovraErrorText.ts'
import { localizeKovraText } from './localizeKovraText.ts'
import { readSaid, saidOf, saidText } from './said.ts'

const inJapanese = (error: unknown) => kovraErrorText(error, 'ja')

test('what the controller really throws is found in the dictionary', async () => {
  const { controller, setUp } = await testController({ chain: memoryChain() })
  const parts = { ...(await setUp()), unlock: 'device' } as const
  // `allSettled` keeps each rejection's reason, so one failing call doesn't hide the others.
  const failures = await Promise.allSettled([
    ...['', 'A!', 'ABC', 'A'.repeat(66)].map((kitText) => controller.recover({ ...parts, kitText })),
    ...[0, 1, -1].map((vault) => controller.recover({ ...parts, vault, walletPhrase: WALLET_PHRASE })),
    ...['x', 'ab', 'ab'.repeat(16)].map((typed) => controller.lookupCard(typed)),
    controller.createFolder(' '),
    controller.deleteFolder('gone'),
    Promise.reject(new DeviceKeyMissing('phrase')),
    Promise.reject(new RecoveryPendingError(saidOf(new RelayError(429, '')))),
  ])
  const sentences = failures.map((one) =>
    one.status === 'rejected' ? inJapanese(one.reason) : 'no failure here',
  )
  // A lowercase Latin word between two spaces means that English was left in. 'no failure here'
  // matches too, so a call that unexpectedly succeeds also fails the test.
  expect(sentences.filter((sentence) => / [a-z]+ /.test(sentence))).toEqual([])
})

test.each([
  ['Personal', '个人'],
  ['ZELVAR wallet · Savings', 'ZELVAR 钱包 · Savings'],
  ['Your ZELVAR wallet unlock', '你的 ZELVAR 钱包锁'],
  ['Holidays', 'Holidays'],
])('%s, which is held in English, is %s in Chinese', (english, chinese) => {
  expect(localizeKovraText(english, 'zh')).toBe(chinese)
})

// 300_000 ms becomes 5 minutes, and that time is translated within its sentence. The relay's '1
// hour' looks like such a time but stays as it is.
test("times are translated inside a sentence; the relay's words and unknown sentences are not", () => {
  const idle = `Kovra locked after ${idleTimeText(300_000)} without activity.`
  expect(localizeKovraText(idle, 'zh')).toBe('5 分钟没有操作，Kovra 已锁定。')
  expect(inJapanese(new RelayError(403, '1 hour'))).toBe(
    'Kovraの中継サーバーがこの保存を断りました：1 hour。',
  )
  expect(inJapanese('bad epoch')).toBe('Bad epoch.')
})

// The failure nests a relay failure inside a pending one, so the inner part has to survive JSON as
// well. Values without a text `code` are read as null.
test('a failure that the profile keeps is said in the language of whoever reads it later', () => {
  const failure = saidOf(new RecoveryPendingError(saidOf(new RelayError(0, ''))))
  const stored: unknown = JSON.parse(JSON.stringify(failure))
  expect(saidText(readSaid(stored) ?? { code: '' }, 'ja')).toBe(saidText(failure, 'ja'))
  expect([null, 7, 'offline', { code: 1 }].map(readSaid)).toEqual([null, null, null, null])
})
