import {
  AccountAddress,
  ChainId,
  Deserializer,
  Ed25519PublicKey,
  Ed25519Signature,
  EntryFunction,
  RawTransaction,
  Script,
  SimpleTransaction,
  TransactionPayloadEntryFunction,
  TransactionPayloadScript,
  U64,
  generateSigningMessageForTransaction,
  parseTypeTag,
} from '@aptos-labs/ts-sdk'
import { describe, expect, test } from 'vitest'

import { bytesToHex, hexToBytes } from '#lib/encoding/hex.ts'
import { mutations } from '#keyring/worker/testing/mutations.ts'
import type { AptosIntent } from '#keyring/core/signRequests.ts'
import { testContext } from '#keyring/worker/testing/testContext.ts'

import { signAptosTx } from './signAptosTx.ts'

const context = await testContext([{ id: 'k1', name: 'Imported 1', kind: 'evm', secret: '11'.repeat(32) }])
const [other = '', me = ''] = context.accounts().map(({ aptosAddress }) => aptosAddress)
const FRIEND = `0x0${'ab'.repeat(31)}c`
const ROUTER = `0x1c32${'06'.repeat(30)}`
const AMOUNT = 250_000_000n

const address = (text: string) => AccountAddress.from(text, { maxMissingChars: 63 })
const pay = (to: string, amount: bigint, types: string[] = []) =>
  EntryFunction.build(
    '0x1::aptos_account',
    'transfer',
    types.map((type) => parseTypeTag(type)),
    [address(to), new U64(amount)],
  )

interface Draft {
  sender?: string
  payload?: TransactionPayloadEntryFunction | TransactionPayloadScript
  call?: EntryFunction
  maxGas?: bigint
  expires?: bigint
  chain?: number
}
/** What a node answers when it is asked for the bytes of a transaction, from the chain's own library. */
function message({ call = pay(FRIEND, AMOUNT), payload, ...draft }: Draft = {}): string {
  const raw = new RawTransaction(
    address(draft.sender ?? me),
    7n,
    payload ?? new TransactionPayloadEntryFunction(call),
    draft.maxGas ?? 2_000n,
    100n,
    draft.expires ?? 1_800_000_060n,
    new ChainId(draft.chain ?? 1),
  )
  return bytesToHex(generateSigningMessageForTransaction(new SimpleTransaction(raw)))
}

const shared = { chainId: 1, maxFeeOctas: 200_000n, expiresAtSecs: 1_800_000_060 }
const intent = {
  ...shared,
  function: '0x1::aptos_account::transfer',
  transfer: { recipient: FRIEND, amountOctas: AMOUNT },
} satisfies AptosIntent
const swap: AptosIntent = { ...shared, function: `${ROUTER}::router::swap` }
const swapCall = (to = ROUTER) =>
  EntryFunction.build(
    `${to}::router`,
    'swap',
    [parseTypeTag('0x1::aptos_coin::AptosCoin'), parseTypeTag(`vector<${ROUTER}::pool::Pair<u8, address>>`)],
    [new U64(5n)],
  )

const sign = async (hex: string, asked: AptosIntent = intent, accountId = 'hd:w1:1') =>
  signAptosTx(context, accountId, hex, asked)

test.each([
  ['a payment', message(), intent],
  ['a payment with "0x" before its bytes', `0x${message()}`, intent],
  ['a swap', message({ call: swapCall() }), swap],
])("%s is signed with the account's key", async (_, hex, asked) => {
  const { publicKey, signature } = await sign(hex, asked)
  const key = new Ed25519PublicKey(publicKey)
  expect(key.authKey().derivedAddress().toString()).toBe(me)
  expect(key.verifySignature({ message: hexToBytes(hex), signature: new Ed25519Signature(signature) })).toBe(
    true,
  )
})

describe('what a node built otherwise is refused', () => {
  test.each<[string, string, AptosIntent?]>([
    ["transaction isn't from your address.", message({ sender: other })],
    ['the transaction is for another chain.', message({ chain: 2 })],
    ['the network fee is higher than you were shown.', message({ maxGas: 2_001n })],
    ['the transaction expires at another time.', message({ expires: 1_800_000_061n })],
    ["the function doesn't match what you asked for.", message({ call: swapCall() })],
    ["the function doesn't match what you asked for.", message({ call: swapCall(FRIEND) }), swap],
    ["the recipient doesn't match what you entered.", message({ call: pay(other, AMOUNT) })],
    ["the amount doesn't match what you entered.", message({ call: pay(FRIEND, AMOUNT + 1n) })],
    ['not an APT transfer.', message({ call: pay(FRIEND, AMOUNT, ['u8']) })],
    ['not an APT transfer.', message({ call: swapCall() }), { ...intent, function: swap.function }],
    [
      "the chain's own functions are only called to pay someone.",
      message(),
      { ...shared, function: intent.function },
    ],
    [
      'the transaction is not a call of one function.',
      message({ payload: new TransactionPayloadScript(new Script(new Uint8Array(4), [], [])) }),
    ],
    ['the transaction is malformed.', `${message()}00`],
    ['the transaction is malformed.', message().slice(0, -2)],
    ['this is not an Aptos transaction.', `00${message().slice(2)}`],
  ])('%s', async (refusal, hex, asked) => {
    await expect(sign(hex, asked)).rejects.toThrow(`Refusing to sign: ${refusal}`)
  })

  test('for an imported key', async () => {
    await expect(sign(message(), intent, 'imp:k1')).rejects.toThrow("Imported-key accounts can't hold Aptos")
  })
})

/** What the chain reads out of the bytes. */
function read(hex: string): object {
  const raw = RawTransaction.deserialize(new Deserializer(hexToBytes(hex).subarray(32)))
  const { entryFunction } = raw.payload as TransactionPayloadEntryFunction
  const [recipient, amount] = entryFunction.args.map((arg) => arg.bcsToBytes())
  return {
    sender: raw.sender.toStringLong(),
    function: [
      entryFunction.module_name.address.toString(),
      entryFunction.module_name.name.identifier,
      entryFunction.function_name.identifier,
    ].join('::'),
    recipient: `0x${bytesToHex(recipient ?? new Uint8Array())}`,
    amount: Buffer.from(amount ?? []).readBigUInt64LE(),
    expires: raw.expiration_timestamp_secs,
    chain: raw.chain_id.chainId,
  }
}

test('whatever a node changes, the chain reads the payment that was asked for', async () => {
  const asked = {
    sender: me,
    function: intent.function,
    recipient: FRIEND,
    amount: AMOUNT,
    expires: 1_800_000_060n,
    chain: 1,
  }
  expect(read(message())).toEqual(asked)
  let signed = 0
  for (const { hex } of mutations({ hex: message() }, 600)) {
    const signature = await sign(hex).catch(() => undefined)
    if (!signature) continue
    signed++
    expect(read(hex)).toEqual(asked)
  }
  expect(signed).toBeGreaterThan(10)
})
