import { expect, test } from 'vitest'

import { bytesToHex, hexToBytes } from '#lib/encoding/hex.ts'

import { payToKeyHash } from './outputScript.ts'
import { witnessSignatureHash } from './utxoTransaction.ts'

// The standard's own vectors for keys.
test('a witness key hash', () => {
  const transaction = {
    version: 1,
    inputs: [
      {
        txid: '9f96ade4b41d5433f4eda31e1738ec2b36f6e7d1420d94a6af99801a88f7f7ff',
        vout: 0,
        value: 0n,
        sequence: 0xffffffee,
      },
      {
        txid: '8ac60eb9575db5b2d987e29f301b5b819ea83a5c6579d282d189cc04b8e151ef',
        vout: 1,
        value: 600_000_000n,
        sequence: 0xffffffff,
      },
    ],
    outputs: [
      {
        script: payToKeyHash(hexToBytes('8280b37df378db99f66f85c95a783a76ac7a6d59')),
        value: 112_340_000n,
      },
      {
        script: payToKeyHash(hexToBytes('3bde42dbee7e4dbe6a21b2d50ce2f0167faa8159')),
        value: 223_450_000n,
      },
    ],
    lockTime: 0x11,
  }
  const script = payToKeyHash(hexToBytes('1d0f172a0ecb48aee1be1f2687d2963ae33f71a1'))
  expect(bytesToHex(witnessSignatureHash(transaction, 1, script, 1))).toBe(
    'c37af31116d1b27caf68aae9e3ac82f1477929014d5b917657d0eb49478cb670',
  )
})

test('a witness key hash behind a script hash', () => {
  const transaction = {
    version: 1,
    inputs: [
      {
        txid: '77541aeb3c4dac9260b68f74f44c973081a9d4cb2ebe8038b2d70faa201b6bdb',
        vout: 1,
        value: 1_000_000_000n,
        sequence: 0xfffffffe,
      },
    ],
    outputs: [
      {
        script: payToKeyHash(hexToBytes('a457b684d7f0d539a46a45bbc043f35b59d0d963')),
        value: 199_996_600n,
      },
      {
        script: payToKeyHash(hexToBytes('fd270b1ee6abcaea97fea7ad0402e8bd8ad6d77c')),
        value: 800_000_000n,
      },
    ],
    lockTime: 0x492,
  }
  const script = payToKeyHash(hexToBytes('79091972186c449eb1ded22b78e40d009bdf0089'))
  expect(bytesToHex(witnessSignatureHash(transaction, 0, script, 1))).toBe(
    '64f3b0f4dd2bb3aa1ce8566d220cc74dda9df97d8490cc81d89d735c92e59fb6',
  )
})
