import {
  type Transaction,
  assignGroupID,
  decodeSignedTransaction,
  encodeUnsignedTransaction,
  makeApplicationCallTxnFromObject,
  makeAssetTransferTxnWithSuggestedParamsFromObject,
  makePaymentTxnWithSuggestedParamsFromObject,
  mnemonicFromSeed,
  signTransaction,
} from 'algosdk'
import { ed25519 } from '@noble/curves/ed25519.js'
import { describe, expect, test } from 'vitest'

import { type AlgorandValue, encodeAlgorandMsgpack } from '#core/chains/algorand/algorandMsgpack.ts'
import { ALGORAND_MAINNET_GENESIS, decodeAlgorandTxn } from '#core/chains/algorand/algorandTransaction.ts'
import { decodeAlgorandAddress } from '#core/chains/algorand/algorandAddress.ts'
import { base64ToBytes, bytesToBase64 } from '#lib/encoding/base64.ts'
import { utf8ToBytes } from '#lib/encoding/utf8.ts'
import { mutations } from '#keyring/worker/testing/mutations.ts'
import { algorandKey } from '#keyring/core/algorandKeys.ts'
import { algorandClassicMnemonic } from '#keyring/core/algorandMnemonic.ts'
import type { AlgorandGroupCaps, AlgorandKeyType, AlgorandTransfer } from '#keyring/core/signRequests.ts'
import { testContext } from '#keyring/worker/testing/testContext.ts'

import { signAlgorandGroup, signAlgorandTransfer } from './signAlgorand.ts'

const context = await testContext([{ id: 'k1', name: 'Imported 1', kind: 'evm', secret: '11'.repeat(32) }])
const ME = 'hd:w1:1'
const mine = context.accounts()[1]
const me = mine?.algorandAddress ?? ''
const FRIEND = 'ZW3ISEHZUHPO7OZGMKLKIIMKVICOUDRCERI454I3DB2BH52HGLSO67W754'
const USDC = 31_566_704n

const valid: AlgorandTransfer = {
  kind: 'pay',
  receiver: FRIEND,
  amount: 2_500_000n,
  note: utf8ToBytes('rent é'),
  fee: 1_000n,
  firstValid: 56_000_000n,
  lastValid: 56_001_000n,
  genesisId: 'mainnet-v1.0',
  genesisHash: ALGORAND_MAINNET_GENESIS,
}
const { note: _, ...silent } = valid
const token: AlgorandTransfer = { ...silent, kind: 'axfer', assetId: USDC }
const sign = async (transfer: AlgorandTransfer, keyType?: AlgorandKeyType, accountId = ME) =>
  signAlgorandTransfer(context, accountId, transfer, keyType)

const params = {
  fee: 1_000n,
  flatFee: true,
  minFee: 1_000n,
  firstValid: valid.firstValid,
  lastValid: valid.lastValid,
  genesisID: valid.genesisId,
  genesisHash: base64ToBytes(ALGORAND_MAINNET_GENESIS),
}
const pay = (amount: bigint, receiver = FRIEND, more = {}) =>
  makePaymentTxnWithSuggestedParamsFromObject({
    sender: me,
    receiver,
    amount,
    suggestedParams: params,
    ...more,
  })
const sendAsset = (amount: bigint, receiver = FRIEND, more = {}) =>
  makeAssetTransferTxnWithSuggestedParamsFromObject({
    sender: me,
    receiver,
    amount,
    assetIndex: USDC,
    suggestedParams: params,
    ...more,
  })

/** The transaction as the chain's own library reads it, whose signature is checked. */
function read(signed: string): Transaction {
  const { txn, sig } = decodeSignedTransaction(base64ToBytes(signed))
  expect(ed25519.verify(sig ?? new Uint8Array(), txn.bytesToSign(), txn.sender.publicKey)).toBe(true)
  return txn
}

describe("a transfer is the one that the chain's own library writes", () => {
  test.each<[string, AlgorandTransfer, Transaction]>([
    ['a payment', valid, pay(valid.amount, FRIEND, { note: valid.note })],
    ['a payment of nothing', { ...silent, amount: 0n }, pay(0n)],
    [
      'a payment to a lower-case address',
      { ...silent, receiver: ` ${FRIEND.toLowerCase()}` },
      pay(valid.amount),
    ],
    ['a token', token, sendAsset(valid.amount)],
    ['the first of a token', { ...token, kind: 'optin' }, sendAsset(0n, me)],
  ])('%s', async (_name, transfer, theirs) => {
    const { signed, txId } = await sign(transfer)
    expect(read(signed)).toEqual(theirs)
    expect(txId).toBe(theirs.txID())
  })

  test('and signs, with the key of older wallets', async () => {
    const seed = await context.borrow(ME, (secret) => {
      if (secret.kind !== 'hd') throw new Error('No phrase')
      return algorandKey(secret.seed, 'classic', 1).seed ?? new Uint8Array()
    })
    const theirs = makePaymentTxnWithSuggestedParamsFromObject({
      sender: mine?.algorandClassicAddress ?? '',
      receiver: FRIEND,
      amount: silent.amount,
      suggestedParams: params,
    })
    const { signed } = await sign(silent, 'classic')
    const secretKey = Uint8Array.from([...seed, ...ed25519.getPublicKey(seed)])
    expect(signed).toBe(bytesToBase64(signTransaction(theirs, secretKey).blob))
    expect(algorandClassicMnemonic(seed)).toBe(mnemonicFromSeed(seed))
  })
})

test.each<[string, Partial<AlgorandTransfer>]>([
  ['Algorand fee is below the 0.001 ALGO minimum', { fee: 999n }],
  ['Bad Algorand validity window', { lastValid: valid.firstValid }],
  ['Bad Algorand validity window', { lastValid: valid.lastValid + 1n }],
  ['Negative amount', { amount: -1n }],
  ['Bad genesis hash', { genesisHash: 'AAAA' }],
  ['Note too long', { note: new Uint8Array(1_025) }],
  ['Missing asset id', { kind: 'axfer' }],
  ['Bad Algorand address checksum', { receiver: FRIEND.replace('W3', 'W4') }],
])('a transfer is refused: %s', async (refusal, change) => {
  await expect(sign({ ...valid, ...change })).rejects.toThrow(refusal)
})

test.each([
  ["Imported-key accounts can't hold Algorand", 'pera', 'imp:k1'],
  ['Unknown Algorand account type', 'other', ME],
])('%s', async (refusal, keyType, accountId) => {
  await expect(sign(valid, keyType as AlgorandKeyType, accountId)).rejects.toThrow(refusal)
})

test('whatever changes in a request, nothing else is signed than it shows', async () => {
  let signed = 0
  for (const transfer of mutations(token, 300)) {
    const result = await sign(transfer).catch(() => undefined)
    if (!result) continue
    signed++
    const transaction = read(result.signed)
    const { assetTransfer, firstValid, lastValid, fee } = transaction
    expect(transaction.sender.toString()).toBe(me)
    expect({ ...transfer, fee, firstValid, lastValid }).toEqual(transfer)
    expect([assetTransfer?.receiver.toString(), assetTransfer?.amount, assetTransfer?.assetIndex]).toEqual([
      transfer.receiver.trim().toUpperCase(),
      transfer.amount,
      transfer.assetId,
    ])
  }
  expect(signed).toBeGreaterThan(30)
})

describe("an exchange's group", () => {
  const caps: AlgorandGroupCaps = {
    maxAlgoOut: 3_000_000n,
    maxAssetOut: { [String(USDC)]: 500n },
    maxFees: 3_000n,
  }
  const theirs = () => pay(9n, me, { sender: FRIEND })
  const encode = (transactions: Transaction[]) => {
    const group = transactions.length > 1 ? assignGroupID(transactions) : transactions
    return group.map((transaction) => bytesToBase64(encodeUnsignedTransaction(transaction)))
  }
  const signGroup = async (transactions: string[], places = [0], limits = caps) =>
    signAlgorandGroup(context, ME, transactions, places, limits)
  const signFirst = (first: Transaction) => signGroup(encode([first, theirs()]))
  const app = (more: object) =>
    makeApplicationCallTxnFromObject({
      sender: me,
      appIndex: 5,
      onComplete: 1,
      suggestedParams: params,
      ...more,
    })

  /** What the chain's own library would not write. */
  const edited = (transaction: Transaction, field: [string, AlgorandValue]) =>
    bytesToBase64(
      encodeAlgorandMsgpack(
        new Map([...decodeAlgorandTxn(encodeUnsignedTransaction(transaction)).txn, field]),
      ),
    )

  test('is signed where it is ours, up to the last unit that was approved', async () => {
    const ours = [pay(2_997_000n), sendAsset(500n), app({})]
    const group = encode([...ours, theirs()])
    const signed = await signGroup(group, [2, 0, 1])
    const ids = signed.map((one) => read(one).txID())
    expect(ids).toEqual([ours[2]?.txID(), ours[0]?.txID(), ours[1]?.txID()])
  })

  test('may hold one transaction, and what comes back to the account counts for nothing', async () => {
    expect(await signGroup(encode([pay(9_000_000n, me)]))).toHaveLength(1)
    expect(await signFirst(sendAsset(9_000n, me))).toHaveLength(1)
  })

  const withFee = (fee: bigint) => ({ suggestedParams: { ...params, fee } })
  test.each<[string, () => Transaction]>([
    ['Refusing to sign: field "close"', () => pay(1n, FRIEND, { closeRemainderTo: FRIEND })],
    ['Refusing to sign: field "rekey"', () => pay(1n, FRIEND, { rekeyTo: FRIEND })],
    ['Refusing to sign: field "aclose"', () => sendAsset(1n, FRIEND, { closeRemainderTo: FRIEND })],
    ['Refusing to sign: field "asnd"', () => sendAsset(1n, FRIEND, { assetSender: FRIEND })],
    ['Refusing to sign: sender is not this account', () => pay(1n, FRIEND, { sender: FRIEND })],
    [
      'Refusing to sign: not Algorand mainnet',
      () => pay(1n, FRIEND, { suggestedParams: { ...params, genesisHash: new Uint8Array(32).fill(1) } }),
    ],
    ['Refusing to sign: fees above the approved cap', () => pay(1n, FRIEND, withFee(3_001n))],
    ['Refusing to sign: ALGO outflow above the approved amount', () => pay(2_999_001n)],
    [`Refusing to sign: asset ${USDC} outflow above the approved amount`, () => sendAsset(501n)],
    [
      'Refusing to sign: asset 7 outflow above the approved amount',
      () => sendAsset(1n, FRIEND, { assetIndex: 7 }),
    ],
    ['Refusing to sign: only app opt-ins are signed from this account', () => app({ onComplete: 0 })],
  ])('is refused: %s', async (refusal, first) => {
    await expect(signFirst(first())).rejects.toThrow(refusal)
  })

  test.each<[string, () => Promise<unknown>]>([
    ['Nothing to sign', () => signGroup(encode([pay(1n), theirs()]), [])],
    ['Nothing to sign', () => signGroup(encode([pay(1n), theirs()]), [0, 0])],
    ['Bad index', () => signGroup(encode([pay(1n), theirs()]), [2])],
    [
      'Group id mismatch',
      () => signGroup([...encode([pay(1n), theirs()]).slice(0, 1), ...encode([theirs()])]),
    ],
    [
      'A single transaction must not carry a group id',
      () => signGroup(encode([pay(1n), theirs()]).slice(0, 1)),
    ],
    [
      'An Algorand group holds 1 to 16 transactions',
      () => signGroup(Array.from({ length: 17 }, () => encode([pay(1n)])[0] ?? '')),
    ],
    [
      'Transaction has no type',
      () => signGroup([bytesToBase64(encodeAlgorandMsgpack(new Map([['fee', 1]])))]),
    ],
    ['Not an Algorand transaction', () => signGroup(['AQ=='])],
    ['Refusing to sign: transaction type "keyreg"', () => signGroup([edited(pay(1n), ['type', 'keyreg'])])],
    ['Refusing to sign: app creation', () => signGroup([edited(app({}), ['apid', 0])])],
    [
      'Refusing to sign: asset transfer without an asset',
      () => signGroup([edited(sendAsset(1n), ['xaid', 0])]),
    ],
    [
      'Refusing to sign: asset transfer without a receiver',
      () => signGroup([edited(sendAsset(1n), ['arcv', 0])]),
    ],
    ['Transaction 0 is not canonically encoded', async () => signGroup([(await sign(silent)).signed])],
    [
      // The amount is there, although it is 0.
      'Transaction 0 is not canonically encoded',
      () => {
        const [without = ''] = encode([pay(0n)])
        const [head = 0, ...fields] = base64ToBytes(without)
        return signGroup([bytesToBase64(Uint8Array.of(head + 1, 0xa3, ...utf8ToBytes('amt'), 0, ...fields))])
      },
    ],
  ])('is refused: %s', async (refusal, attempt) => {
    await expect(attempt()).rejects.toThrow(refusal)
  })

  test('never takes more than was approved, whatever an exchange changes', async () => {
    const [whole = ''] = encode([pay(2_999_000n)])
    const hex = Buffer.from(whole, 'base64').toString('hex')
    let signed = 0
    for (const changed of mutations({ hex }, 600)) {
      const transaction = Buffer.from(changed.hex, 'hex').toString('base64')
      const result = await signGroup([transaction]).catch(() => undefined)
      if (!result) continue
      signed++
      const { sender, payment, fee } = read(result[0] ?? '')
      expect(sender.publicKey).toEqual(decodeAlgorandAddress(me))
      expect((payment?.amount ?? 0n) + fee).toBeLessThanOrEqual(caps.maxAlgoOut)
      expect(payment?.closeRemainderTo).toBeUndefined()
    }
    expect(signed).toBeGreaterThan(10)
  })
})
