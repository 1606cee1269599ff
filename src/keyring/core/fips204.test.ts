import { sha256 } from '@noble/hashes/sha2.js'
import { ml_dsa65, ml_dsa87 } from '@noble/post-quantum/ml-dsa.js'
import { expect, test } from 'vitest'

import { bytesToHex } from '#lib/encoding/hex.ts'
import { utf8ToBytes } from '#lib/encoding/utf8.ts'

const seed = Uint8Array.from({ length: 32 }, (_, index) => index)
const message = utf8ToBytes('zelvar')

// OpenSSL 4.0 makes these public keys from the seed, and accepts the signatures that hash to these values.
test.each([
  [
    'ML-DSA-65',
    ml_dsa65,
    'd666806e11cee19a7c989f7445f90dd419cf4d2d51db8c0fdb4c0f0a542238c9',
    '6b03e86267e169d45b7e6a45acd284daf3527c85ec97bfd7d86da6af3ae66bfe',
  ],
  [
    'ML-DSA-87',
    ml_dsa87,
    '91dc389cfaa01470b7f66eee45a4ae9026d154817c754dfe22298b3fa241ffcd',
    'fbd5a8056f9b821a8587056799e7521ec95603b27a7a4b1a2cfb1458556e6dbc',
  ],
])('%s keys and signatures are those of another maker', (_, suite, publicKeyHash, signatureHash) => {
  const { publicKey, secretKey } = suite.keygen(seed)
  expect(bytesToHex(sha256(publicKey))).toBe(publicKeyHash)
  // Without `extraEntropy: false` random bytes go into the signature, and its hash would differ on
  // each run.
  expect(bytesToHex(sha256(suite.sign(message, secretKey, { extraEntropy: false })))).toBe(signatureHash)
})
