import { argon2id as inJavaScript } from '@noble/hashes/argon2.js'
import { formatUnits, parseUnits } from 'viem'

import { amountText, parseAmount } from '#lib/amounts/baseUnits.ts'
import { argon2id } from '#lib/crypto/argon2id.ts'
import { formatUsd } from '#lib/format/usd.ts'

import { ratio } from './ratio.ts'

const figures = Array.from({ length: 2000 }, (_, at) => at * 1234.5678)
const amounts = figures.map((figure) => figure.toFixed(18))
const balances = figures.map((figure) => BigInt(Math.round(figure)) * 10n ** 15n)
const salt = new Uint8Array(16).fill(1)
const password = new Uint8Array(12).fill(2)

/** An unlock, and what a list of holdings does for every row. */
export const bench = async () => ({
  'unlock: argon2id against the one in JavaScript': await ratio(
    () => argon2id(password, salt, { memoryKiB: 8192, passes: 3, lanes: 1 }),
    () => inJavaScript(password, salt, { m: 8192, t: 3, p: 1, dkLen: 32 }),
    5,
  ),
  'dollar texts against toLocaleString': await ratio(
    () => figures.map(formatUsd),
    () => figures.map((usd) => usd.toLocaleString('en-US', { style: 'currency', currency: 'USD' })),
  ),
  'typed amounts to base units against parseUnits': await ratio(
    () => amounts.map((text) => parseAmount(text, 18)),
    () => amounts.map((text) => parseUnits(text, 18)),
  ),
  'base units to text against formatUnits': await ratio(
    () => balances.map((raw) => amountText(raw, 18)),
    () => balances.map((raw) => formatUnits(raw, 18)),
  ),
})
