import { checkStealthAddress, computeStealthKey } from '@scopelift/stealth-address-sdk'
import { ml_kem1024 } from '@noble/post-quantum/ml-kem.js'
import { concat } from 'viem'
import { generatePrivateKey, privateKeyToAddress } from 'viem/accounts'
import { secp256k1 } from '@noble/curves/secp256k1.js'
import { describe, expect, test } from 'vitest'

import { matchAnnouncement } from '#core/privacy/stealth/matchAnnouncement.ts'
import { STEALTH_SCHEME_HYBRID, STEALTH_SCHEME_SECP256K1 } from '#core/privacy/stealth/stealthSchemes.ts'
import { type Hex, bytesTo0x, hexToBytes } from '#lib/encoding/hex.ts'
import { makeStealthAddress } from '#privacy/stealth/makeStealthAddress.ts'

import { parseStealthMeta } from './parseStealthMeta.ts'

const [SPENDING, VIEWING] = [generatePrivateKey(), generatePrivateKey()]
const publicKey = (key: Hex) => bytesTo0x(secp256k1.getPublicKey(hexToBytes(key)))
const mlkem = ml_kem1024.keygen(new Uint8Array(64).fill(5))
const classic = concat([publicKey(SPENDING), publicKey(VIEWING)])
const hybrid = concat([classic, bytesTo0x(mlkem.publicKey)])
const view = {
  viewingKey: hexToBytes(VIEWING),
  spendingPublicKey: hexToBytes(publicKey(SPENDING)),
  mlkemSecretKey: mlkem.secretKey,
}

describe('a one-time address', () => {
  test.each([1, 2, 3, 4])('of scheme 1 is the payee’s by an independent library (%#)', () => {
    const made = makeStealthAddress(parseStealthMeta(`st:eth:${classic}`, 1n), STEALTH_SCHEME_SECP256K1)
    const announced = { schemeId: 1, ephemeralPublicKey: bytesTo0x(made.ephemeralPubKey) }
    const isTheirs = checkStealthAddress({
      ...announced,
      spendingPublicKey: publicKey(SPENDING),
      viewingPrivateKey: VIEWING,
      userStealthAddress: made.stealthAddress,
      viewTag: `0x${made.viewTag.toString(16).padStart(2, '0')}`,
    })
    const key = computeStealthKey({ ...announced, spendingPrivateKey: SPENDING, viewingPrivateKey: VIEWING })
    expect([isTheirs, privateKeyToAddress(key)]).toEqual([true, made.stealthAddress])
  })

  test.each([
    ['scheme 1', STEALTH_SCHEME_SECP256K1, classic],
    ['its short form', STEALTH_SCHEME_SECP256K1, publicKey(SPENDING)],
    ['the hybrid scheme', STEALTH_SCHEME_HYBRID, hybrid],
  ])('of %s is recognised, and made again from the same chance', (_, schemeId, meta) => {
    const chance = { ephemeralKey: hexToBytes(generatePrivateKey()), kemSeed: new Uint8Array(32).fill(9) }
    const make = () =>
      makeStealthAddress(parseStealthMeta(meta.toUpperCase().replace('X', 'x'), schemeId), schemeId, chance)
    const { stealthAddress, ephemeralPubKey, viewTag } = make()
    const own = meta === classic || meta === hybrid ? view : { ...view, viewingKey: hexToBytes(SPENDING) }
    expect(
      matchAnnouncement(own, { schemeId, stealthAddress, ephemeralPubKey, metadata: Uint8Array.of(viewTag) }),
    ).toEqual({ stealthAddress })
    expect(make().stealthAddress).toBe(stealthAddress)
  })
})

test.each([
  ['not a stealth meta-address', 'st:monad', 1n],
  ['not a stealth meta-address', `st:a:b:${classic}`, 1n],
  ['not a stealth meta-address', '0x', 1n],
  ['not a stealth meta-address', `${classic}0`, 1n],
  ['a scheme-1 meta-address is 33 or 66 bytes', hybrid, 1n],
  ['a ZELVAR hybrid meta-address is 1634 bytes', classic, STEALTH_SCHEME_HYBRID],
  ['unsupported stealth scheme 2', classic, 2n],
  ['bad spending public key', classic.replace(/^0x../, '0x05'), 1n],
  ['bad viewing public key', concat([publicKey(SPENDING), `0x02${'ff'.repeat(32)}`]), 1n],
  [
    'this meta-address has an invalid ML-KEM key',
    concat([classic, `0x${'ff'.repeat(1568)}`]).replace(/^0x../, '0x05'),
    STEALTH_SCHEME_HYBRID,
  ],
])('%s (%#)', (refusal, text, schemeId) => {
  expect(() => parseStealthMeta(text, schemeId)).toThrow(refusal)
})
