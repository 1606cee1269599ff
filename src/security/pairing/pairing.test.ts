/*
 * Runs pairing from the QR text to the wallet found in the bucket, with a local world in place of
 * the Monad node. The first tests need no chain: they pin derived values, refuse bad codes and
 * rebuild the envelope key with Node's own hash. The later ones post envelopes through
 * `sendPairEnvelope` and read them back with `scanPairBucket`. The tests share one world, but each
 * makes its own session, and with it a bucket of its own.
 */
import 'fake-indexeddb/auto'

import { createHash } from 'node:crypto'

import { x25519 } from '@noble/curves/ed25519.js'
import { ml_kem512 } from '@noble/post-quantum/ml-kem.js'
import { afterAll, expect, test, vi } from 'vitest'

import { useSettingsStore } from '#app/settings/settings.ts'
import { testWallet } from '#chains/testing/testWallet.ts'
import { fakeKeyring } from '#keyring/testing/fakeKeyring.ts'
import { TEST_PASSWORD } from '#keyring/worker/testing/testContext.ts'
import type { Hex } from '#lib/encoding/hex.ts'
import { createWorld } from '#world/world.ts'

import { pairBucket, pairCodeOf, pairFingerprint } from './core/pairQr.ts'
import { newPairSession, openPairEnvelope, sealForPairing, wipePairSession } from './pairEnvelope.ts'
import { scanPairBucket } from './scanPairBucket.ts'
import { sendPairEnvelope } from './sendPairEnvelope.ts'

const world = await createWorld({ with: ['mail'] })
const { origin } = await world.listen()
// Points the Monad calls at the local world, so it must be set before a test sends or scans.
useSettingsStore.setState({ rpcOverrides: { monad: `${origin}/x/monad-1` } })
afterAll(() => world.close())

const qrOf = (bytes: Uint8Array) => `ZELVAR-PAIR2:${Buffer.from(bytes).toString('base64url')}`
/**
 * The 848 bytes are 16 of session id, 32 of X25519 key and 800 of ML-KEM key. The values wrap at
 * 256, so byte 256 is 0 again.
 */
const QR = qrOf(Uint8Array.from({ length: 848 }, (_, at) => at))

test('the code, the words and the bucket are frozen: both devices may run different versions', () => {
  // The space and the line break around the text must not change the code.
  expect(pairCodeOf(` ${QR}\n`)).toBe('WPDG7NTV5RBC')
  // The words hang on the address as well as on the QR text: the next line changes only the
  // address and gets four others.
  expect(pairFingerprint(QR, '0XAbCd').join(' ')).toBe('inhale ceiling illegal common')
  expect(pairFingerprint(QR, 'So1AnA').join(' ')).toBe('master tilt idea divorce')
  expect(pairBucket(new Uint8Array(16).fill(7))).toBe(
    '0x9137c8fe6d9b6411752fd4e87bf917a3ef4e04daac75bc5221eaa3caf7b35ce2',
  )
})

// The sizes miss 848 by one on either side. The stray sign replaces the last character, so the
// length stays right and only the alphabet is wrong. A wrong prefix has a sentence of its own, as
// such a text may be no pairing code at all.
test.each([
  ['a prefix in lower case', QR.toLowerCase(), 'That is not a ZELVAR pairing code.'],
  ['847 bytes', qrOf(new Uint8Array(847)), 'That pairing code is damaged.'],
  ['849 bytes', qrOf(new Uint8Array(849)), 'That pairing code is damaged.'],
  ['a stray sign', `${QR.slice(0, -1)}*`, 'That pairing code is damaged.'],
  [
    'a low-order point, whose secret everybody knows',
    qrOf(new Uint8Array(848)),
    'That pairing code is damaged.',
  ],
  ['an ML-KEM key out of range', qrOf(new Uint8Array(848).fill(255, 47)), 'That pairing code is damaged.'],
])('nothing is sealed for %s', (_, text, sentence) => {
  expect(() => sealForPairing(text)).toThrow(sentence)
})

test('the envelope key needs both secrets and the header, and is gone with the session', () => {
  const session = newPairSession()
  const { key, header } = sealForPairing(session.qr)
  // The order is part of the format: label, session id, curve secret, ML-KEM secret, header. In
  // the header, byte 0 is the version, 1 to 32 the one-time curve key, and the rest the
  // ciphertext.
  const parts = [
    Buffer.from('zelvar-pair-key-v1'),
    session.sid,
    x25519.getSharedSecret(session.xPriv, header.slice(1, 33)),
    ml_kem512.decapsulate(header.slice(33), session.kSecret),
    header,
  ]
  expect(key).toBe(`0x${createHash('sha256').update(Buffer.concat(parts)).digest('hex')}`)
  // `blob` counts bytes, as "01" is one byte in hex. With the header's 801, 29 gives 830, the
  // shortest length accepted, and 28 gives 829.
  const envelope = (blob: number): Hex => `0x${Buffer.from(header).toString('hex')}${'01'.repeat(blob)}`
  expect(openPairEnvelope(session, envelope(29)).key).toBe(key)
  expect(() => openPairEnvelope(session, envelope(28))).toThrow('Not a pairing envelope')
  wipePairSession(session)
  expect([...session.xPriv, ...session.kSecret].some(Boolean)).toBe(false)
})

/** Somebody with MON, whose key ring seals whatever it is given here. */
async function sender(sealPortable: (password: string, key: string, aad: string) => Promise<Hex>) {
  const { account, keyring } = await testWallet({ world, origin }, { network: 'monad', coins: '50' })
  return {
    account,
    keyring: {
      signEvmTransaction: vi.fn<typeof keyring.signEvmTransaction>(keyring.signEvmTransaction),
      sealPortable,
    },
  }
}
const filler = (bytes: number) => () => Promise.resolve<Hex>(`0x${'01'.repeat(bytes)}`)

test('the largest envelope is posted, and one byte more is refused unsigned', async () => {
  const { qr } = newPairSession()
  // The header takes 801 bytes, so this filler brings the envelope to exactly 16,640.
  expect((await sendPairEnvelope(await sender(filler(16_640 - 801)), qr, '')).is).toBe('done')
  const larger = await sender(filler(16_641 - 801))
  await expect(sendPairEnvelope(larger, qr, '')).rejects.toThrow('too large to pair')
  expect(larger.keyring.signEvmTransaction).not.toHaveBeenCalled()
})

test('junk is no offer, one wallet sent twice is one, and other content is a second', async () => {
  const [session, keyring] = [newPairSession(), await fakeKeyring()]
  const owner = await sender(keyring.sealPortable)
  await sendPairEnvelope(await sender(filler(200)), session.qr, '')
  // At 1,001 bytes the junk passes the length check, so it is the preview that has to turn it
  // down.
  expect(await scanPairBucket(session, keyring)).toEqual([])

  await sendPairEnvelope(owner, session.qr, TEST_PASSWORD)
  // Each sending uses a new one-time key, so the two payloads differ and only the equal digest
  // makes them one offer.
  await sendPairEnvelope(owner, session.qr, TEST_PASSWORD)
  const address = (await keyring.state()).accounts[0]?.evmAddress ?? ''
  expect(await scanPairBucket(session, keyring)).toMatchObject([
    { address, fingerprint: pairFingerprint(session.qr, address) },
  ])

  // One more account changes the sealed content and so the digest.
  await keyring.addAccount('w1')
  await sendPairEnvelope(owner, session.qr, TEST_PASSWORD)
  expect(await scanPairBucket(session, keyring)).toHaveLength(2)
})

test('junk that fills the bucket can’t hide the owner’s wallet behind an intruder’s', async () => {
  const [session, keyring] = [newPairSession(), await fakeKeyring()]
  await sendPairEnvelope(await sender(keyring.sealPortable), session.qr, TEST_PASSWORD)
  const junk = await sender(filler(29))
  // The wallet takes one block and this loop adds 14. That makes 15, one below the limit of 16, so
  // the scan still answers with the wallet; the next junk post tips it over.
  for (let blocks = 1; blocks < 15; blocks++) await sendPairEnvelope(junk, session.qr, '')
  expect(await scanPairBucket(session, keyring)).toHaveLength(1)
  await sendPairEnvelope(junk, session.qr, '')
  expect(await scanPairBucket(session, keyring)).toBe('crowded')
})
