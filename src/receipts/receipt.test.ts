/*
 * Checks the signed text, the signature check, the link form and the one-line description of an
 * action. One receipt is signed as the module loads, and the tests change copies of it, so they
 * don't depend on each other's order.
 */
import { privateKeyToAccount } from 'viem/accounts'
import { expect, test } from 'vitest'

import { describeAction } from '#receipts/core/describeAction.ts'
import type { AgentReceipt } from '#receipts/core/receipt.ts'
import { receiptHash, receiptSigningText } from '#receipts/core/receiptHash.ts'
import { decodeReceiptLink, encodeReceiptLink } from '#receipts/core/receiptLink.ts'
import { verifyReceiptSignature } from '#receipts/verify/verifyReceiptSignature.ts'

/**
 * The expected hash of `body`, written out so that a change in how receipts are hashed shows up
 * here. Editing a field of `body` changes it too.
 */
const HASH = '0x1e3542d963245cb703f83e64aaef1e2fa951c72df98832c330c4a1e82876cdbc'

const body: AgentReceipt = {
  v: 1,
  id: 'r1',
  proposedAt: 1000,
  nonce: 1,
  prev: null,
  prompt: 'MON → Bob',
  agent: {
    provider: 'local',
    model: 'm',
    manualHash: '0x01',
    permissions: { maxTradeUsd: null, disabledTools: [], privacyEnabled: true },
  },
  action: { tool: 'send', args: { to: 'bob.eth', amount: '2' } },
  decision: { status: 'approved', decidedAt: 2000 },
  execution: { chainId: 'monad', hash: '0xabc', summary: 'MON to bob.eth', recordedAt: 2000 },
}
const owner = privateKeyToAccount(`0x${'11'.repeat(32)}`)
/**
 * Signed before `signer` exists. The text comes out the same with it, so the signature also fits
 * `signed`.
 */
const signature = await owner.signMessage({ message: receiptSigningText(body) })
const signer = { scheme: 'eip191', address: owner.address.toLowerCase(), signature, signedAt: 3000 } as const
const signed = { ...body, signer }

test('the signed text is a fixed format, without chain lines for a receipt from before the chain', () => {
  const head = 'ZELVAR agent receipt\nversion: 1\nid: r1\naction: send\ndecision: approved\n'
  expect(receiptSigningText(signed)).toBe(
    `${head}execution: monad:0xabc\nnonce: 1\nprev: none\nhash: ${HASH}`,
  )
  // The fields are removed, not set to null: a null `prev` would still be written as "prev: none".
  // The hash is computed here because `HASH` belongs to the full body.
  const { nonce: _nonce, prev: _prev, execution: _execution, ...old } = body
  expect(receiptSigningText(old)).toBe(`${head}execution: none\nhash: ${receiptHash(old)}`)
})

test('a signature holds through a link, whatever the anchor and the time of signing', () => {
  // `signedAt` and `anchor` lie outside the hash, so both can change after signing. The address
  // comes back in viem's mixed-case form although the receipt holds it in lower case.
  const later = { ...signed, signer: { ...signer, signedAt: 9 }, anchor: { txHash: '0x1' } } as AgentReceipt
  expect(verifyReceiptSignature(decodeReceiptLink(encodeReceiptLink(later)))).toEqual({
    ok: true,
    address: owner.address,
    hash: HASH,
  })
})

// The prompt, the time, the manual's hash and the summary have no line of their own in the signed
// text; changing them is noticed through its hash line. So is an unknown field such as `extra`. A
// malformed `prev` is turned away as an unknown version, before the signature matters.
test.each<[object, string]>([
  [{ action: { tool: 'send', args: { to: 'eve.eth', amount: '2' } } }, 'altered or forged'],
  [{ prompt: 'something else' }, 'altered or forged'],
  [{ proposedAt: 1001 }, 'altered or forged'],
  [{ nonce: 2 }, 'altered or forged'],
  [{ agent: { ...body.agent, manualHash: '0x02' } }, 'altered or forged'],
  [{ decision: { status: 'declined', decidedAt: 2000 } }, 'altered or forged'],
  [{ execution: { ...body.execution, summary: 'a gift' } }, 'altered or forged'],
  [{ extra: 1 }, 'altered or forged'],
  [{ signer: { ...signer, address: 7 } }, 'altered or forged'],
  [{ signer: { ...signer, signature: '0x1234' } }, 'Signature does not parse.'],
  [{ signer: { ...signer, scheme: 'rsa' } }, 'Unknown signature scheme "rsa".'],
  [{ signer: undefined }, 'Unsigned receipt.'],
  [{ v: 2 }, 'Unknown receipt version.'],
  [{ prev: '0x12' }, 'Unknown receipt version.'],
])('a receipt changed by %j fails its check', (change, reason) => {
  expect(verifyReceiptSignature({ ...signed, ...change })).toMatchObject({
    ok: false,
    reason: expect.stringContaining(reason),
  })
})

test.each(['', '%%%', 'e30'])('the link %j holds no receipt', (text) => {
  expect(decodeReceiptLink(text)).toBeNull()
})

// Missing arguments shorten the line: no amount reads as "all", and no leverage leaves out the
// "3x". "constructor" is a name that plain objects inherit, and it has to come back as an ordinary
// unknown tool.
test.each<[string, Record<string, string>, string]>([
  ['swap', { from: 'MON', to: 'USDC' }, 'Swap MON → USDC'],
  ['sell', { token: 'GLOW' }, 'Sell all GLOW to home base'],
  ['hl_perps', { side: 'long', market: 'BTC', leverage: '3', amount: '50' }, 'LONG BTC 3x with 50'],
  ['perps', { side: 'short', market: 'ETH', amount: '5' }, 'SHORT ETH with 5'],
  ['watch', {}, 'Arm a price watch on'],
  ['receive', { chain: 'near' }, 'Show receive address on near'],
  ['constructor', {}, 'constructor'],
])('%s %j reads %j', (tool, args, line) => {
  expect(describeAction({ tool, args })).toBe(line)
})
