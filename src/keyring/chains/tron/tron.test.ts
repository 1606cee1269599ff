/*
 * Plays the node that builds Tron transactions and checks which of them the three signers accept.
 * Honest ones are made with the chain's library, signed, and the signer's address is recovered
 * from the signature. Others differ from the request in one field, or are put together by hand
 * from protobuf parts so that they repeat or add something. Last, mutated bytes are signed where
 * possible and read back by the library.
 */
import { sha256 } from '@noble/hashes/sha2.js'
import { utils } from 'tronweb'
import { describe, expect, test } from 'vitest'

import { protoBytes, protoNumber, readProto } from '#core/chains/protobuf.ts'
import { trc20TransferParams, tronAddressToHex } from '#core/chains/tron/tronAddress.ts'
import { concatBytes } from '#lib/bytes/concatBytes.ts'
import { bytesToHex, hexToBytes } from '#lib/encoding/hex.ts'
import { mutations } from '#keyring/worker/testing/mutations.ts'
import { testContext } from '#keyring/worker/testing/testContext.ts'

import { signTronContractCall, signTronTransfer, signTronTrc20Transfer } from './signTron.ts'

const context = await testContext([{ id: 'k1', name: 'Imported 1', kind: 'evm', secret: '11'.repeat(32) }])
const ME = 'hd:w1:1'
/**
 * Account 1 is the one that ME names, and account 0 serves as a foreign owner. The order of the
 * two names follows the order of the accounts.
 */
const [other = '', me = ''] = context.accounts().map(({ tronAddress }) => tronAddress)
const FRIEND = 'TUEZSdKsoDHQMeZwihtdoBiN46zxhGWYdH'
const USDT = 'TR7NHqjeKQxGTCi8q8ZY4pL8otSzgjLj6t'
const hex = tronAddressToHex

interface NodeTransaction {
  rawDataHex: string
  txId: string
}

/** A transaction as a node builds it, written by the chain's own library. */
function built(
  type: 'TransferContract' | 'TriggerSmartContract',
  value: object,
  feeLimit?: number,
): NodeTransaction {
  // Block reference and times are fixed, so the same arguments give the same bytes and the same id
  // each time; the swap without TRX below is built twice and relies on it.
  const pb = utils.transaction.txJsonToPb({
    raw_data: {
      contract: [{ type, parameter: { type_url: `type.googleapis.com/protocol.${type}`, value } }],
      ref_block_bytes: 'a1b2',
      ref_block_hash: '0102030405060708',
      expiration: 1_800_000_060_000,
      timestamp: 1_800_000_000_000,
      ...(feeLimit ? { fee_limit: feeLimit } : {}),
    },
  })
  return identified(utils.transaction.txPbToRawDataHex(pb))
}
/**
 * The id fits whatever bytes are given, so a tampered transaction gets past the id check and has
 * to be caught by what it says.
 */
const identified = (rawDataHex: string): NodeTransaction => ({
  rawDataHex,
  txId: bytesToHex(sha256(hexToBytes(rawDataHex))),
})

const payment = { owner_address: hex(me), to_address: hex(FRIEND), amount: 2_500_000 }
const transfer = { ...built('TransferContract', payment), toAddress: FRIEND, amount: 2_500_000n }

const tokenData = `a9059cbb${trc20TransferParams(FRIEND, 1_000_000n)}`
const tokenCall = { owner_address: hex(me), contract_address: hex(USDT), data: tokenData }
const tokenTransfer = {
  ...built('TriggerSmartContract', tokenCall, 100_000_000),
  contract: USDT,
  toAddress: FRIEND,
  amount: 1_000_000n,
}

const swapCall = { ...tokenCall, data: 'deadbeef', call_value: 7_000_000 }
/**
 * Upper case in the contract and a 0x before mixed-case data must not matter, as the signer brings
 * both to plain lower case before it compares.
 */
const swap = {
  ...built('TriggerSmartContract', swapCall, 100_000_000),
  contractHex: hex(USDT).toUpperCase(),
  callValue: 7_000_000n,
  dataHex: '0xDEADbeef',
}

/**
 * Being async, it turns an error that the signer throws at once, such as a bad checksum, into a
 * rejection.
 */
const signTransfer = async (request = transfer, accountId = ME) =>
  signTronTransfer(context, accountId, request)
const signToken = async (request = tokenTransfer) => signTronTrc20Transfer(context, ME, request)
const signSwap = async (request = swap) => signTronContractCall(context, ME, request)

describe('what a node built as asked is signed', () => {
  test.each([
    ['a payment', transfer, () => signTransfer()],
    ['a token transfer', tokenTransfer, () => signToken()],
    ['a swap', swap, () => signSwap()],
    [
      'a swap without TRX',
      built('TriggerSmartContract', { ...swapCall, call_value: 0 }),
      () =>
        signSwap({
          ...swap,
          ...built('TriggerSmartContract', { ...swapCall, call_value: 0 }),
          callValue: 0n,
        }),
    ],
  ])('%s', async (_, { txId }, sign) => {
    const signature = await sign()
    expect(signature).toMatch(/^[0-9a-f]{128}0[01]$/)
    // Recovery needs the right last digit: with the other parity it yields another address, so
    // this checks r, s and the parity together.
    expect(utils.address.toHex(utils.crypto.ecRecover(txId, signature))).toBe(hex(me))
  })
})

describe('what a node built otherwise is refused', () => {
  // Only the transaction changes, along with its id; what the user entered stays as in transfer.
  // The two helpers below do the same for a token transfer and a swap.
  const rebuilt = (changes: object) => ({
    ...transfer,
    ...built('TransferContract', { ...payment, ...changes }),
  })
  const recalled = (changes: object) => ({
    ...tokenTransfer,
    ...built('TriggerSmartContract', { ...tokenCall, ...changes }),
  })
  const requoted = (changes: object) => ({
    ...swap,
    ...built('TriggerSmartContract', { ...swapCall, ...changes }),
  })
  const anotherAmount = `a9059cbb${trc20TransferParams(FRIEND, 1_000_001n)}`
  test.each<[string, () => Promise<string>]>([
    ["transaction isn't from your address.", () => signTransfer(rebuilt({ owner_address: hex(other) }))],
    ["the recipient doesn't match what you entered.", () => signTransfer(rebuilt({ to_address: hex(USDT) }))],
    ["the amount doesn't match what you entered.", () => signTransfer(rebuilt({ amount: 2_500_001 }))],
    ['not a TRX transfer.', () => signTransfer({ ...transfer, ...built('TriggerSmartContract', tokenCall) })],
    ["transaction isn't from your address.", () => signToken(recalled({ owner_address: hex(other) }))],
    ["token contract doesn't match.", () => signToken(recalled({ contract_address: hex(FRIEND) }))],
    [
      "the recipient or amount doesn't match what you entered.",
      () => signToken(recalled({ data: anotherAmount })),
    ],
    ['a token transfer carries no TRX.', () => signToken(recalled({ call_value: 1 }))],
    ['not a token transfer.', () => signToken({ ...tokenTransfer, ...built('TransferContract', payment) })],
    ["transaction isn't from your address.", () => signSwap(requoted({ owner_address: hex(other) }))],
    [
      "swap router doesn't match the quoted route.",
      () => signSwap(requoted({ contract_address: hex(FRIEND) })),
    ],
    ["the TRX amount doesn't match the quote.", () => signSwap(requoted({ call_value: 7_000_001 }))],
    ["the swap calldata doesn't match the quote.", () => signSwap(requoted({ data: 'deadbeee' }))],
    ['not a contract call.', () => signSwap({ ...swap, ...built('TransferContract', payment) })],
  ])('%s', async (refusal, sign) => {
    await expect(sign()).rejects.toThrow(`Refusing to sign: ${refusal}`)
  })

  test('under another id', async () => {
    await expect(signTransfer({ ...transfer, txId: tokenTransfer.txId })).rejects.toThrow(
      "Tron txID doesn't match the transaction — refusing to sign.",
    )
    expect(await signTransfer({ ...transfer, txId: transfer.txId.toUpperCase() })).toHaveLength(130)
  })

  test('for an imported key, or a misspelt address', async () => {
    await expect(signTransfer(transfer, 'imp:k1')).rejects.toThrow("Imported-key accounts can't hold Tron")
    await expect(signTransfer({ ...transfer, toAddress: FRIEND.replace('H', 'J') })).rejects.toThrow(
      'Bad Tron checksum',
    )
  })
})

// The chain would read these in another way than someone who looks at the first of each field.
describe('a payment that hides another is refused', () => {
  // Takes the first field with that number. The cast assumes that it is there and holds bytes.
  const bytesAt = (message: Uint8Array, field: number) =>
    readProto(message).find((one) => one.field === field)?.value as Uint8Array
  const raw = hexToBytes(transfer.rawDataHex)
  // Field 11 holds the contract, its field 2 the parameter, and the parameter's field 2 the value
  // with owner, recipient and amount.
  const contract = bytesAt(raw, 11)
  const parameter = bytesAt(contract, 2)
  const value = bytesAt(parameter, 2)
  /** The transaction around a changed contract, parameter or value. */
  const around = {
    raw: (changed: Uint8Array) => bytesToHex(changed),
    // The byte 0x5a is the tag of field 11 with a length, 11 * 8 + 2 = 90. Everything before it is
    // kept and the rest is replaced, so the timestamp behind the contract falls away too. It works
    // as long as no earlier byte happens to be 0x5a.
    contract: (changed: Uint8Array) =>
      bytesToHex(concatBytes(raw.subarray(0, raw.indexOf(0x5a)), protoBytes(11, changed))),
    parameter: (changed: Uint8Array) =>
      around.contract(concatBytes(protoNumber(1, 1), protoBytes(2, changed))),
    // Each helper wraps the changed part and passes it to the next one out, so the lengths around
    // it come out right; the type URL is taken over from the original parameter.
    value: (changed: Uint8Array) =>
      around.parameter(concatBytes(protoBytes(1, bytesAt(parameter, 1)), protoBytes(2, changed))),
  }
  const twice = 'Refusing to sign: the transaction says something twice.'
  const unknown = 'Refusing to sign: the transaction holds something that ZELVAR does not know.'

  // Shows that the rebuilding is not itself what gets refused in the table that follows.
  test('while the same parts, put together again, are signed', async () => {
    expect(await signTransfer({ ...transfer, ...identified(around.value(value)) })).toHaveLength(130)
  })

  // The first 46 bytes of value are owner and recipient, two times a tag, a length and 21 bytes,
  // so what follows them can put text in place of the amount. The tag 0x25 is field 4 with wire
  // type 5, 4 * 8 + 5 = 37, and four bytes belong to it.
  test.each([
    ['a second contract', around.raw(concatBytes(raw, protoBytes(11, contract))), twice],
    ['a second parameter', around.contract(concatBytes(contract, protoBytes(2, parameter))), twice],
    ['a second value', around.parameter(concatBytes(parameter, protoBytes(2, value))), twice],
    ['a second amount', around.value(concatBytes(value, protoNumber(3, 9_000_000))), twice],
    ['a second recipient', around.value(concatBytes(value, protoBytes(2, hexToBytes(hex(USDT))))), twice],
    ['a memo, which costs a fee', around.raw(concatBytes(raw, protoBytes(10, 'hi'))), unknown],
    ['another permission', around.contract(concatBytes(contract, protoNumber(5, 2))), unknown],
    ['tokens beside the TRX', around.value(concatBytes(value, protoNumber(5, 1))), unknown],
    [
      'an amount that is no number',
      around.value(concatBytes(value.subarray(0, 46), protoBytes(3, '1'))),
      unknown,
    ],
    ['nothing at all', '', 'Refusing to sign: no contract in transaction.'],
    ['an empty contract', around.contract(protoNumber(1, 1)), 'Refusing to sign: malformed contract.'],
    [
      'the name of another contract',
      around.parameter(concatBytes(protoBytes(1, 'protocol.VoteWitnessContract'), protoBytes(2, value))),
      'malformed contract parameter.',
    ],
    ['an empty parameter', around.parameter(protoBytes(1, 'x')), 'malformed contract parameter.'],
    ['half a field', transfer.rawDataHex.slice(0, -2), 'protobuf overrun'],
    [
      'a field of another kind',
      around.raw(concatBytes(raw, Uint8Array.of(0x25, 0, 0, 0, 0))),
      'unsupported wire type',
    ],
  ])('%s', async (_, rawDataHex, refusal) => {
    await expect(signTransfer({ ...transfer, ...identified(rawDataHex) })).rejects.toThrow(refusal)
  })
})

test('whatever a node changes, the chain reads the payment that was asked for', async () => {
  let signed = 0
  for (const { rawDataHex } of mutations({ rawDataHex: transfer.rawDataHex }, 400)) {
    // Gives each mutation its own id, or the id check would refuse it before its contents are
    // looked at.
    const signature = await (async () => signTransfer({ ...transfer, ...identified(rawDataHex) }))().catch(
      () => undefined,
    )
    if (!signature) continue
    signed++
    // Read by the chain's library and not by the signer's own decoder, so a difference in how the
    // two understand the bytes would show.
    const { contract } = utils.deserializeTx.deserializeTransaction('TransferContract', rawDataHex)
    expect(contract).toHaveLength(1)
    const { owner_address, to_address, amount } = contract[0].parameter.value
    // Relies on payment listing owner, recipient and amount in this order.
    expect([owner_address.toLowerCase(), to_address.toLowerCase(), amount]).toEqual(Object.values(payment))
  }
  // The loop alone would also pass if nothing got signed at all.
  expect(signed).toBeGreaterThan(10)
})
