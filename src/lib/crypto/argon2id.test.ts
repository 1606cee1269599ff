/*
 * Compares `argon2id` with a second implementation, called `reference` here. That one is first
 * held to a published test vector, so that agreeing with it means something.
 */
import { argon2id as reference } from '@noble/hashes/argon2.js'
import { expect, test } from 'vitest'

import { hexToBytes } from '#lib/encoding/hex.ts'
import { utf8ToBytes } from '#lib/encoding/utf8.ts'

import { argon2id } from './argon2id.ts'

// The vector needs a secret key and associated data, for which `argon2id` has no parameters, so
// only the reference can run it.
test('the judge knows RFC 9106, section 5.3', () => {
  const tag = reference(new Uint8Array(32).fill(1), new Uint8Array(16).fill(2), {
    t: 3,
    m: 32,
    p: 4,
    key: new Uint8Array(8).fill(3),
    personalization: new Uint8Array(12).fill(4),
    dkLen: 32,
  })
  expect(tag).toEqual(hexToBytes('0d640df58d78766c08c037a34a8b53c9d01ef0452d75b65eb52520e96b01e659'))
})

// Both rows come to 64 KiB a lane; passes, lanes and the length of the result differ.
test.each([
  [64, 3, 1, 32],
  [256, 1, 4, 64],
])('%s KiB, %s passes and %s lanes give what the judge gives', async (memoryKiB, passes, lanes, length) => {
  const password = utf8ToBytes('pässword')
  const salt = utf8ToBytes('a salt of 16 b.s')
  expect(await argon2id(password, salt, { memoryKiB, passes, lanes }, length)).toEqual(
    reference(password, salt, { t: passes, m: memoryKiB, p: lanes, dkLen: length }),
  )
})
