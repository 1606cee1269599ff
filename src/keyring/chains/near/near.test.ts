/*
 * Checks NEAR signing against independent code: drafts are encoded by the wallet, signed for one
 * test account, then decoded and verified with NEAR's own library, or with the ML-DSA-65
 * implementation for the quantum-safe key. The tables of refusals cover both signing doors, the
 * one for payments and calls and the one for key changes. Website messages are rebuilt byte by
 * byte and checked against the returned signature. The last two tests feed altered requests and
 * altered bytes through the signer and compare whatever still gets signed with what went in. All
 * tests share one context and the keys read from it at the top.
 */
import { PublicKey } from '@near-js/crypto'
import { decodeSignedTransaction, decodeTransaction, encodeTransaction } from '@near-js/transactions'
import { ml_dsa65 } from '@noble/post-quantum/ml-dsa.js'
import { createHash } from 'node:crypto'
import { describe, expect, test } from 'vitest'

import {
  type NearAction,
  type NearTxDraft,
  encodeNearTransaction,
} from '#core/chains/near/nearTransaction.ts'
import { base58ToBytes, bytesToBase58 } from '#lib/encoding/base58.ts'
import { base64ToBytes, bytesToBase64 } from '#lib/encoding/base64.ts'
import { hexToBytes } from '#lib/encoding/hex.ts'
import { utf8ToBytes } from '#lib/encoding/utf8.ts'
import { mutations } from '#keyring/worker/testing/mutations.ts'
import { testContext } from '#keyring/worker/testing/testContext.ts'

import { nearPqPublicKey, signNearKeyChange, signNearMessage, signNearTx } from './signNear.ts'

/**
 * The imported key gives the context an account `imp:k1`, which the refusal test for imported keys
 * needs.
 */
const context = await testContext([{ id: 'k1', name: 'Imported 1', kind: 'evm', secret: '11'.repeat(32) }])
const ME = 'hd:w1:1'
/**
 * The order matters: the first account is `hd:w1:0`, used as the other account, and the second is
 * `hd:w1:1`, the one that signs.
 */
const [other = '', me = ''] = context.accounts().map(({ nearAddress }) => nearAddress)
/**
 * The account's name is the hex of its ed25519 public key, so decoding the name yields the 32 key
 * bytes.
 */
const classic = hexToBytes(me)
const pq = await nearPqPublicKey(context, ME)
const quantum = base58ToBytes(pq.publicKeyB58)
const stranger = new Uint8Array(32).fill(9)

/**
 * NEAR counts in units of 10^-24, so this deposit is 5 NEAR, while the call below attaches a
 * single unit.
 */
const transfer: NearAction = { kind: 'transfer', deposit: 5n * 10n ** 24n }
const call: NearAction = {
  kind: 'functionCall',
  methodName: 'ft_transfer',
  args: utf8ToBytes('{"receiver_id":"friend.near","amount":"7"}'),
  gas: 30_000_000_000_000n,
  deposit: 1n,
}
const valid: NearTxDraft = {
  signerId: me,
  publicKey: classic,
  nonce: 2n ** 47n,
  receiverId: 'friend.near',
  blockHash: new Uint8Array(32).fill(3),
  actions: [transfer, call],
}

type Method = typeof signNearTx
/**
 * Being async, this turns an error thrown while encoding or parsing into a rejection, which
 * `rejects` and `catch` can handle like the later ones.
 */
const sign = async (draft: NearTxDraft, method: Method = signNearTx, accountId = ME) =>
  method(context, accountId, bytesToBase64(encodeNearTransaction(draft)))

/** What the chain's own library finds in a signed transaction, whose signature it checks. */
function read(signedTxB64: string) {
  const { transaction, signature } = decodeSignedTransaction(base64ToBytes(signedTxB64))
  // NEAR signs the SHA-256 of the encoded transaction, not the encoding itself. Encoding again
  // from the decoded form also means that the signature only verifies if the library understood
  // every byte as the wallet wrote it.
  const hash = createHash('sha256').update(encodeTransaction(transaction)).digest()
  const signer = transaction.publicKey as unknown as { ed25519Key: { data: number[] } }
  const publicKey = Uint8Array.from(signer.ed25519Key.data)
  // A signature of another kind leaves `ed25519Signature` undefined, so an empty array is verified
  // and the check cannot pass. Transactions signed by the quantum-safe key therefore need their
  // own test.
  expect(
    PublicKey.from(`ed25519:${bytesToBase58(publicKey)}`).verify(
      hash,
      Uint8Array.from(signature.ed25519Signature?.data ?? []),
    ),
  ).toBe(true)
  const { signerId, nonce, receiverId, blockHash, actions } = transaction
  return { signerId, publicKey, nonce, receiverId, blockHash: Uint8Array.from(blockHash), actions }
}

/**
 * Puts a draft into the shape the library decodes to: each action sits under its kind, and
 * arguments are plain number arrays. Any action that is neither a call nor a transfer becomes a
 * deposit of `false`, which no decoded transfer equals, so a signed key action could not slip
 * through the comparison.
 */
const shown = ({ actions, ...draft }: NearTxDraft) => ({
  ...draft,
  actions: actions.map((action) =>
    action.kind === 'functionCall'
      ? expect.objectContaining({
          functionCall: {
            methodName: action.methodName,
            args: [...action.args],
            gas: action.gas,
            deposit: action.deposit,
          },
        })
      : expect.objectContaining({ transfer: { deposit: action.kind === 'transfer' && action.deposit } }),
  ),
})

test("the chain's own library reads what was asked for, and its id", async () => {
  const { signedTxB64, hashB58 } = await sign(valid)
  expect(read(signedTxB64)).toEqual(shown(valid))
  // The id is the hash of the unsigned bytes, so it does not depend on the signature.
  expect(hashB58).toBe(bytesToBase58(createHash('sha256').update(encodeNearTransaction(valid)).digest()))
})

test('the quantum-safe key signs for the same account', async () => {
  const draft = { ...valid, publicKey: quantum }
  const bytes = encodeNearTransaction(draft)
  const signed = base64ToBytes((await sign(draft)).signedTxB64)
  // A signed transaction is the unsigned bytes, one tag byte for the signature's kind, then the
  // signature. The tag is 2 here, and an ML-DSA-65 signature is 3309 bytes long, so 3310 bytes
  // follow the transaction.
  expect(signed.subarray(0, bytes.length)).toEqual(bytes)
  expect(signed[bytes.length]).toBe(2)
  const signature = signed.subarray(bytes.length + 1)
  expect(signature).toHaveLength(3309)
  expect(ml_dsa65.verify(signature, createHash('sha256').update(bytes).digest(), quantum)).toBe(true)
})

test('the quantum-safe key stays the same, and another account has another', async () => {
  // The second context is built separately, so the same key has to come out of the derivation and
  // not just out of what the first context kept.
  expect(await nearPqPublicKey(await testContext(), ME)).toEqual(pq)
  const theirs = await nearPqPublicKey(context, 'hd:w1:0')
  expect(theirs.accountId).toBe(other)
  // A set drops duplicates, so a size of 4 proves that both keys and both handles differ from one
  // another.
  expect(new Set([pq.publicKeyB58, theirs.publicKeyB58, pq.handleB58, theirs.handleB58]).size).toBe(4)
  expect(pq.accountId).toBe(me)
})

describe('a transaction is refused', () => {
  const add = (publicKey: Uint8Array, nonce = 0n): NearAction => ({
    kind: 'addKey',
    publicKey,
    nonce,
    permission: 'fullAccess',
  })
  test.each<[string, Partial<NearTxDraft>]>([
    ['Empty NEAR transaction', { actions: [] }],
    [
      "Refusing to sign: NEAR key changes go through the account's key screen only",
      { actions: [transfer, add(quantum)] },
    ],
    ['Refusing to sign a NEAR transaction for another account', { signerId: other }],
    ["Refusing to sign with a key that is not this account's", { publicKey: stranger }],
  ])('%s', async (refusal, change) => {
    // Each row changes one thing in an otherwise valid draft, so the refusal can only come from
    // that change. `toThrow` with a string looks for a part of the message, which lets the rows
    // leave out its end.
    await expect(sign({ ...valid, ...change })).rejects.toThrow(refusal)
  })

  test('of an imported key', async () => {
    await expect(sign(valid, signNearTx, 'imp:k1')).rejects.toThrow("Imported-key accounts can't hold NEAR")
  })

  // Written by the chain's own library, which knows more than the wallet may sign.
  const foreign = (change: object) =>
    encodeTransaction({ ...decodeTransaction(encodeNearTransaction(valid)), ...change } as never)
  // An secp256k1 public key is 64 bytes on NEAR, so the library encodes this without complaint and
  // it is the wallet's parser that has to refuse it.
  const secp = { secp256k1Key: { data: Array(64).fill(1) } }
  // A permission limited to calls on one contract, as opposed to the full access that `add` asks
  // for.
  const limited = { functionCall: { allowance: null, receiverId: 'a.near', methodNames: [] } }
  test.each<[string, Uint8Array]>([
    ['trailing bytes in NEAR transaction', Uint8Array.of(...encodeNearTransaction(valid), 0)],
    ['truncated NEAR transaction', encodeNearTransaction(valid).subarray(0, -1)],
    ['unsupported key type', foreign({ publicKey: secp })],
    ['unsupported NEAR action 0', foreign({ actions: [{ createAccount: {} }] })],
    ['unsupported NEAR action 7', foreign({ actions: [{ deleteAccount: { beneficiaryId: 'a.near' } }] })],
    [
      'unsupported access-key permission',
      foreign({
        actions: [
          {
            addKey: {
              publicKey: { ed25519Key: { data: [...stranger] } },
              accessKey: { nonce: 0n, permission: limited },
            },
          },
        ],
      }),
    ],
  ])('%s', async (refusal, bytes) => {
    // `signNearTx` parses before it has a promise to return, so these errors are thrown
    // synchronously. The async wrapper makes them rejections.
    const attempt = async () => signNearTx(context, ME, bytesToBase64(bytes))
    await expect(attempt()).rejects.toThrow(refusal)
  })

  describe('as a change of keys', () => {
    // Key changes act on the receiver, so a valid one names the account as both signer and
    // receiver.
    const change = { ...valid, receiverId: me }
    const remove = (publicKey: Uint8Array): NearAction => ({ kind: 'deleteKey', publicKey })
    const byQuantum = { ...change, publicKey: quantum }
    const onlyOwn = 'Refusing to sign: the wallet only adds its own other key to this account'

    // Adding works in both directions, as long as one own key signs for the other. Removing is
    // open to any key except the signing one and the quantum-safe one: the 64-byte key matches
    // neither, and the classic key may go because the quantum-safe key signs.
    test.each<[string, NearTxDraft]>([
      ['adding the quantum-safe key', { ...change, actions: [add(quantum)] }],
      ['adding the classic key again', { ...byQuantum, actions: [add(classic)] }],
      ['removing a stranger', { ...change, actions: [remove(stranger)] }],
      ['removing a key of a kind that never signs', { ...change, actions: [remove(new Uint8Array(64))] }],
      ['removing the classic key', { ...byQuantum, actions: [remove(classic)] }],
    ])('while %s is signed', async (_, draft) => {
      expect(await sign(draft, signNearKeyChange)).toHaveProperty('hashB58')
    })

    // Some rows pass the earlier checks on purpose. A stranger signing for the quantum-safe key
    // fails because the signer must be one of the wallet's own pair, and the quantum-safe key
    // removing itself meets the rule about the signing key before the rule that it stays. The last
    // row has a proper receiver and change, so only the final check of the signer's name stops it.
    test.each<[string, NearTxDraft]>([
      [
        'Refusing to sign: a key change must be addressed to the account itself',
        { ...change, receiverId: other, actions: [add(quantum)] },
      ],
      ['Refusing to sign: one key change per transaction', { ...change, actions: [] }],
      [
        'Refusing to sign: one key change per transaction',
        { ...change, actions: [add(quantum), remove(stranger)] },
      ],
      [onlyOwn, { ...change, actions: [add(stranger)] }],
      [onlyOwn, { ...change, actions: [add(classic)] }],
      [onlyOwn, { ...change, publicKey: stranger, actions: [add(quantum)] }],
      ['Refusing to sign: unexpected access-key nonce', { ...change, actions: [add(quantum, 1n)] }],
      [
        'Refusing to sign: a key change is never signed by the key it removes',
        { ...byQuantum, actions: [remove(quantum)] },
      ],
      [
        'Refusing to sign: the wallet never removes its own quantum-safe key',
        { ...change, actions: [remove(quantum)] },
      ],
      ['Refusing to sign: not a key change', { ...change, actions: [transfer] }],
      [
        'Refusing to sign a NEAR transaction for another account',
        { ...change, signerId: other, actions: [add(quantum)] },
      ],
    ])('%s', async (refusal, draft) => {
      await expect(sign(draft, signNearKeyChange)).rejects.toThrow(refusal)
    })
  })
})

describe('a message to a website', () => {
  const request = {
    message: 'Log in é',
    nonceB64: bytesToBase64(new Uint8Array(32).fill(4)),
    recipient: 'site.near',
  }
  // Borsh writes a string as its length in UTF-8 bytes, then those bytes. The `é` takes two, so a
  // count of characters would give the wrong length and a different digest.
  const text = (value: string) => Buffer.concat([u32(Buffer.byteLength(value)), Buffer.from(value)])
  // Has to be defined before the table below, which calls `text`, and through it this function,
  // while it is being built.
  const u32 = (value: number) => {
    const bytes = Buffer.alloc(4)
    bytes.writeUInt32LE(value)
    return bytes
  }

  // An optional field is one byte, 0 when absent, or 1 followed by the value.
  test.each([
    [undefined, Buffer.of(0)],
    ['https://site.example/back', Buffer.concat([Buffer.of(1), text('https://site.example/back')])],
  ])('that leads back to %s is signed', async (url, back) => {
    // Without a URL the property is left out altogether, not passed as undefined.
    const signed = await signNearMessage(context, ME, { ...request, ...(url ? { callbackUrl: url } : {}) })
    const { message, nonceB64, recipient } = request
    // The digest is built here without the wallet's Borsh writer. The leading number is 2^31 + 413
    // = 2,147,484,061, and the nonce goes in as 32 bare bytes, with no length in front.
    const digest = createHash('sha256')
      .update(Buffer.concat([u32(2_147_484_061), text(message), Buffer.from(nonceB64, 'base64')]))
      .update(Buffer.concat([text(recipient), back]))
      .digest()
    expect(signed.accountId).toBe(me)
    expect(PublicKey.from(signed.publicKey).verify(digest, base64ToBytes(signed.signature))).toBe(true)
  })

  test('needs a whole nonce', async () => {
    const nonceB64 = bytesToBase64(new Uint8Array(31))
    const attempt = async () => signNearMessage(context, ME, { ...request, nonceB64 })
    await expect(attempt()).rejects.toThrow('NEP-413 nonce must be 32 bytes')
  })
})

// A mutated draft may be refused, but one that is signed must read back as exactly that draft.
test('whatever changes in a request, nothing else is signed than it shows', async () => {
  let signed = 0
  for (const draft of mutations(valid, 300)) {
    // Swallows failures to encode as well as refusals, since both happen inside `sign`.
    const result = await sign(draft).catch(() => undefined)
    if (!result) continue
    signed++
    expect(read(result.signedTxB64)).toEqual(shown(draft))
  }
  // Guards against passing for the wrong reason: if every mutation were refused, no comparison
  // would run.
  expect(signed).toBeGreaterThan(30)
})

test('whatever changes in the bytes, they are signed as they stand and for the account alone', async () => {
  // Wrapped in an object with a single hex field, so that the mutations fall on the encoded bytes
  // and not on the draft's fields.
  const whole = { hex: Buffer.from(encodeNearTransaction(valid)).toString('hex') }
  let signed = 0
  for (const { hex } of mutations(whole, 400)) {
    // Node stops decoding hex at the first invalid pair, so a mutated string may yield fewer
    // bytes. The later comparison uses these decoded bytes, not the hex.
    const transactionB64 = Buffer.from(hex, 'hex').toString('base64')
    const result = await (async () => signNearTx(context, ME, transactionB64))().catch(() => undefined)
    if (!result) continue
    signed++
    const { signerId, publicKey, actions } = read(result.signedTxB64)
    expect([signerId, publicKey]).toEqual([me, classic])
    // Each decoded action fills the field of its own kind, so one with neither a transfer nor a
    // call makes this false.
    expect(actions.every(({ transfer: pays, functionCall: calls }) => pays ?? calls)).toBe(true)
    // The last 65 bytes are the tag and the 64-byte ed25519 signature. What precedes them must
    // equal the input, which shows that nothing was encoded anew.
    expect(base64ToBytes(result.signedTxB64).subarray(0, -65)).toEqual(base64ToBytes(transactionB64))
  }
  expect(signed).toBeGreaterThan(30)
})
