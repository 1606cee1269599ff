import { expect, test } from 'vitest'

import { type NearTxDraft, encodeNearTransaction } from './nearTransaction.ts'

const valid: NearTxDraft = {
  signerId: 'me.near',
  publicKey: new Uint8Array(32),
  nonce: 1n,
  receiverId: 'friend.near',
  blockHash: new Uint8Array(32),
  actions: [{ kind: 'deleteKey', publicKey: new Uint8Array(64) }],
}

test.each<[string, Partial<NearTxDraft>]>([
  ['not a NEAR public key (33 bytes)', { publicKey: new Uint8Array(33) }],
  ['the signer key must be ed25519 or ML-DSA-65', { publicKey: new Uint8Array(64) }],
  ['block hash must be 32 bytes', { blockHash: new Uint8Array(31) }],
  ['borsh: value out of range for u128', { actions: [{ kind: 'transfer', deposit: 2n ** 128n }] }],
  ['borsh: value out of range for u64', { nonce: -1n }],
])('%s', (refusal, change) => {
  expect(() => encodeNearTransaction({ ...valid, ...change })).toThrow(refusal)
})
