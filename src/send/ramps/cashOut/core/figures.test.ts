import { expect, test } from 'vitest'

import { corridorSpeed, parseUsdc, usdcText } from './figures.ts'
import { preferredCurrency, regionalPlatforms, regionOfTimeZone, selectedPlatform } from './platforms.ts'

test.each([
  ['12,5', 12_500_000n],
  [' 1. ', 1_000_000n],
  ['0.0000001', undefined],
  ['0', undefined],
  ['1e3', undefined],
])('"%s" USDC is %s units', (text, units) => {
  expect(parseUsdc(text)).toBe(units)
})

test('an amount is never shown as more than it is', () => {
  expect([1_234_999_999n, 999_999n].map(usdcText)).toEqual(['1,234.99', '0.999999'])
})

test.each([
  [{ fills: 1, medianFillSeconds: 90 }, 'Usually a buyer in about 2 min · 1 fill in the last 30 days', true],
  [
    { fills: 10, medianFillSeconds: 7000 },
    'Usually a buyer in about 2 h · 10 fills in the last 30 days',
    false,
  ],
  [
    { fills: 25, medianFillSeconds: 259_200 },
    'Usually a buyer in about 3 days · 25 fills in the last 30 days',
    true,
  ],
  [{ fills: 12 }, 'Buyers active · 12 fills in the last 30 days', false],
])('a corridor with %j', (stats, text, slow) => {
  expect(corridorSpeed(stats)).toEqual({ text, slow })
})

const OFFERED = [
  { platform: 'monzo', currencies: ['GBP'], requiresIdentityAttestation: false, payeeHint: '' },
  { platform: 'upi', currencies: ['INR'], requiresIdentityAttestation: false, payeeHint: '' },
  { platform: 'paypal', currencies: ['USD'], requiresIdentityAttestation: true, payeeHint: '' },
  { platform: 'wise', currencies: ['AUD', 'EUR'], requiresIdentityAttestation: true, payeeHint: '' },
]

test.each([
  ['Europe/London', 'monzo', 'GBP'],
  ['Europe/Paris', 'wise', 'EUR'],
  ['Pacific/Honolulu', 'wise', 'AUD'],
  ['Asia/Calcutta', 'upi', 'INR'],
  ['Asia/Urumqi', undefined, ''],
  ['', 'wise', 'EUR'],
])('a device in "%s" starts on %s, in %s', (zone, platform, currency) => {
  const region = regionOfTimeZone(zone)
  const selected = selectedPlatform(regionalPlatforms(region, OFFERED))
  expect([selected?.platform, preferredCurrency(region, selected?.currencies ?? [])]).toEqual([
    platform,
    currency,
  ])
})
