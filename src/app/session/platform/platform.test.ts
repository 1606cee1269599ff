import { expect, test } from 'vitest'

import { biometricKind } from './biometricWords.ts'
import { parseKovraDeviceKey } from './kovraDeviceKey.ts'

test.each([
  ['Mozilla/5.0 (iPhone; CPU iPhone OS 26_0 like Mac OS X)', 'iPhone', 5, 'face-id'],
  ['Mozilla/5.0 (Macintosh; Intel Mac OS X 10_15_7)', 'MacIntel', 5, 'face-id'],
  ['Mozilla/5.0 (Macintosh; Intel Mac OS X 10_15_7)', 'MacIntel', 0, 'passkey'],
  ['Mozilla/5.0 (Linux; Android 16; Pixel 9)', 'Linux armv81', 5, 'fingerprint'],
  ['Mozilla/5.0 (X11; Linux x86_64)', 'Linux x86_64', 10, 'passkey'],
])('%s on %s with %i touch points has %s', (userAgent, platform, maxTouchPoints, kind) => {
  expect(biometricKind({ userAgent, platform, maxTouchPoints })).toBe(kind)
})

test('a device key is read only whole, and copied', () => {
  const record = {
    v: 2,
    anchor: 'ab'.repeat(16),
    salt: new Uint8Array(32).fill(3),
    blob: Uint8Array.of(1, 2),
  }
  expect(parseKovraDeviceKey(record)).toEqual(record)
  for (const wrong of [
    { v: 1 },
    { anchor: 'AB'.repeat(16) },
    { salt: new Uint8Array(31) },
    { blob: 'text' },
  ]) {
    expect(parseKovraDeviceKey({ ...record, ...wrong })).toBeNull()
  }
})
