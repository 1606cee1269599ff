import { expect, test } from 'vitest'

import { humanizeError } from '#app/i18n/humanizeError.ts'

import { requestDeposit } from './hostedDeposit.ts'
import { startOnrampSession } from './onrampSession.ts'

const ME = { evmAddress: '0xAbCd', solanaAddress: 'So1ana', stellarAddress: '' }
const SOUND = {
  redirectUrl: 'https://pay.example/1',
  clientSecret: 'cos_1',
  lockWalletAddress: true,
  walletAddresses: { base_network: '0xabcd', solana: 'So1ana', bitcoin: null },
}
const answering =
  (body: unknown, status = 200) =>
  () =>
    Promise.resolve(Response.json(body, { status }))
const locking = (walletAddresses: object) => ({ ...SOUND, walletAddresses })

test('a session is asked for the addresses that the account has, and accepted when it locks them', async () => {
  let asked: unknown
  const session = await startOnrampSession(ME, (_, init) => {
    asked = init?.body
    return answering(SOUND)()
  })
  expect(asked).toBe('{"evm":"0xAbCd","solana":"So1ana"}')
  expect(session).toEqual({ redirectUrl: 'https://pay.example/1', clientSecret: 'cos_1' })
})

test.each([
  ['wallet lock missing', { ...SOUND, lockWalletAddress: 'true' }],
  ['polygon address is not yours', locking({ ethereum: '0xabcd', polygon: '0xabce' })],
  ['solana address is not yours', locking({ solana: 'so1ana' })],
  ['stellar address is not yours', locking({ stellar: '' })],
  ['unexpected bitcoin delivery address', locking({ solana: 'So1ana', bitcoin: '' })],
  ['unexpected unknown delivery address', locking({ 'call us at evil.example': 'x' })],
  ['no delivery address locked', locking({ ethereum: null, solana: {} })],
])('a session is refused: %s', async (reason, session) => {
  await expect(startOnrampSession(ME, answering(session))).rejects.toThrow(
    `Delivery verification failed (${reason}) — aborted for your safety`,
  )
})

test.each([
  ['a script for a link', answering({ ...SOUND, redirectUrl: 'javascript:alert(1)' }), 'unavailable'],
  ['a link in the clear', answering({ ...SOUND, redirectUrl: 'http://pay.example/1' }), 'unavailable'],
  ['a sound session under an error status', answering(SOUND, 500), 'unavailable'],
  ['a reason', answering({ error: 'Not offered in your country' }, 400), 'Stripe'],
])('no purchase opens for %s', async (_, fetch, said) => {
  const sentence = await startOnrampSession(ME, fetch).catch((error: unknown) =>
    humanizeError(error, 'unavailable'),
  )
  expect(sentence).toContain(said)
})

const SIGNED = { merchantId: 'zelvar-local', payload: 'p', signature: 's', preview: {} }

test.each([
  ['Unable to start the payment', answering(SIGNED, 503)],
  ['Unable to start the payment', () => Promise.resolve(new Response('<html>'))],
  ['took too long', () => Promise.reject(new DOMException('late', 'TimeoutError'))],
  ['unexpected response', answering({ ...SIGNED, preview: undefined })],
  ['unexpected response', answering({ ...SIGNED, merchantId: 'another' })],
  ['Unable to reach', () => Promise.reject(new TypeError('Failed to fetch'))],
])('a deposit that can’t start says: %s', async (sentence, fetch) => {
  await expect(requestDeposit(ME.evmAddress, fetch)).rejects.toThrow(sentence)
})
