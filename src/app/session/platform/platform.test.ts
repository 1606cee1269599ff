/*
 * Checks the functions that judge a device or a stored record from their arguments alone. Nothing
 * here needs a browser, a phone or storage, because each case hands in all that the function
 * reads.
 */
import { expect, test } from 'vitest'

import { biometricKind } from './biometricWords.ts'
import { iosExposure } from './iosExposure.ts'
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

/**
 * Version/26.0 is there to be ignored: on an iPhone the OS part wins, so 18_7_2 is read as 18.7.2.
 */
const IPHONE = (system: string) => `Mozilla/5.0 (iPhone; CPU iPhone OS ${system} like Mac OS X) Version/26.0`
/**
 * A posing iPad has only the Version part to go by.
 */
const IPAD = (browser: string) =>
  `Mozilla/5.0 (Macintosh; Intel Mac OS X 10_15_7) Version/${browser} Safari/605`

// The rows sit around the limits: 18.7.2 is still exposed and 18.7.3 no longer, while 17.2 lies
// below 18.4, where the kit changes.
test.each([
  [IPAD('18.6'), 5, '18.6 darksword'],
  [IPAD('18.7.3'), 5, undefined],
  [IPAD('18.6'), 0, undefined],
  [IPHONE('18_7_2'), 5, '18.7.2 darksword'],
  [IPHONE('17_2'), 5, '17.2 older'],
  ['Mozilla/5.0 (Linux; Android 16)', 5, undefined],
])('%s with %i touch points is exposed: %s', (userAgent, maxTouchPoints, expected) => {
  const found = iosExposure({ userAgent, maxTouchPoints, anchorNames: false })
  expect(found.exposed ? `${found.label} ${found.kit}` : undefined).toBe(expected)
  // The style feature outweighs any version in the user agent.
  expect(iosExposure({ userAgent, maxTouchPoints, anchorNames: true }).exposed).toBe(false)
})

test('a device key is read only whole, and copied', () => {
  const record = {
    v: 2,
    anchor: 'ab'.repeat(16),
    salt: new Uint8Array(32).fill(3),
    blob: Uint8Array.of(1, 2),
  }
  expect(parseKovraDeviceKey(record)).toEqual(record)
  // Each case spoils one field of a good record, which is enough for null.
  for (const wrong of [
    { v: 1 },
    { anchor: 'AB'.repeat(16) },
    { salt: new Uint8Array(31) },
    { blob: 'text' },
  ]) {
    expect(parseKovraDeviceKey({ ...record, ...wrong })).toBeNull()
  }
})
