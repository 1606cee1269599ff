import { afterEach, expect, test } from 'vitest'

import { useLocaleStore } from '#app/i18n/defineDictionary.ts'

import { openBackup } from './signInWithPasskey.ts'

const found = {
  kind: 'backup',
  sealed: `0xf2${'07'.repeat(16)}01${'ab'.repeat(60)}`,
  sealKey: `0x${'11'.repeat(32)}`,
  aad: '0x',
  owner: '0x',
  needsPassword: true,
  password: '',
  credentialId: '',
} as const

afterEach(() => useLocaleStore.setState({ locale: 'en' }))

test.each([
  ['en', '', 'Enter your restore password.'],
  ['en', 'orbit', 'The restore password needs at least 8 characters.'],
  ['ja', '', '復元用パスワードを入力してください。'],
  ['ko', 'orbit', '복구 비밀번호는 8자 이상이에요.'],
] as const)('in %s, a restore password of %j is refused with: %s', async (locale, typed, said) => {
  useLocaleStore.setState({ locale })
  await expect(openBackup(found, typed)).rejects.toThrow(said)
})
