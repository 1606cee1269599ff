/*
 * Tests Quantus addresses, number formats and transfers. A signed transfer is taken apart byte by
 * byte, its signed payload is put together again from those bytes and the request, and the
 * ML-DSA-87 signature is verified over it. The fields found are then compared with those expected
 * from the request. The same comparison serves the ordinary transfers, the limits of their
 * lifetime and the mutated requests at the end.
 */
import { ml_dsa87 } from '@noble/post-quantum/ml-dsa.js'
import { describe, expect, test } from 'vitest'

import { quantusAccountId } from '#core/chains/quantus/quantusAccountId.ts'
import { quantusAddress, quantusAddressToAccountId } from '#core/chains/quantus/quantusAddress.ts'
import { compact, mortalEra } from '#core/chains/quantus/quantusTransfer.ts'
import { ByteReader } from '#lib/bytes/ByteReader.ts'
import { concatBytes } from '#lib/bytes/concatBytes.ts'
import { bytesToHex, hexToBytes } from '#lib/encoding/hex.ts'
import { toSs58 } from '#lib/encoding/ss58.ts'
import { mutations } from '#keyring/worker/testing/mutations.ts'
import { quantusKeySeed } from '#keyring/core/chainKeys.ts'
import type { QuantusTransfer } from '#keyring/core/signRequests.ts'
import { borrowSeed } from '#keyring/worker/borrowSeed.ts'
import { OpenWallet } from '#keyring/worker/OpenWallet.ts'
import { testContext, testVault } from '#keyring/worker/testing/testContext.ts'
import { phraseSeed } from '#keyring/worker/phraseSeed.ts'
import { warmQuantus } from '#keyring/worker/warmQuantus.ts'

import { quantusAccountInfo, signQuantusTransfer } from './signQuantus.ts'

const context = await testContext([{ id: 'k1', name: 'Imported 1', kind: 'evm', secret: '11'.repeat(32) }])
const ME = 'hd:w1:1'
const addressOf = async (accountId: string) => (await quantusAccountInfo(context, accountId)).address
const me = await addressOf(ME)
const friend = await addressOf('hd:w1:0')

const valid: QuantusTransfer = {
  recipient: friend,
  amountPlanck: 2_500_000_000_001n,
  keepAlive: true,
  nonce: 7,
  genesisHash: `0x${'01'.repeat(32)}`,
  blockHash: `0x${'02'.repeat(32)}`,
  blockNumber: 1_000_042,
  period: 64,
  specVersion: 120,
  transactionVersion: 2,
}
/**
 * Async, so that an error thrown at once also arrives as a rejection.
 */
const sign = async (transfer: QuantusTransfer, accountId = ME) =>
  signQuantusTransfer(context, accountId, transfer)

test("keys give the network's published addresses", async () => {
  const addressOfKey = (seed: Uint8Array) => quantusAddress(quantusAccountId(ml_dsa87.keygen(seed).publicKey))
  expect(addressOfKey(new Uint8Array(32))).toBe('qzk1Nxai3dZD9Cn5kwGcgL6mKxsfxwqdis7kDQJ52aJS2vSn7')
  const seed = await phraseSeed('human snow truck virus now jaguar wall brisk shoe craft gravity diesel')
  expect(addressOfKey(quantusKeySeed(seed, 0))).toBe('qznQKhufTDfU3szAzfgCny7wMhxUN3qjEqneiRUNgC7MjSDyG')
  // `borrowSeed` hands its callback the seed and the account's derivation, which are just the
  // arguments `quantusKeySeed` takes.
  const own = await borrowSeed(context, ME, '', quantusKeySeed)
  expect(me).toBe(addressOfKey(own))
})

test('an account keeps its address, which no other has', async () => {
  expect(await quantusAccountInfo(await testContext(), ME)).toEqual({ address: me })
  expect(friend).not.toBe(me)
})

test('an opened wallet lists the addresses', async () => {
  // The wallet is opened apart from the shared context, and its addresses are read only after
  // `warmQuantus` has finished. They come in account order, `hd:w1:0` first.
  const wallet = await OpenWallet.open(testVault())
  await warmQuantus(wallet, context)
  expect(wallet.accounts().map((account) => account.quantusAddress)).toEqual([friend, me])
})

// From the tests and the documentation of the chains that made these formats.
describe('numbers are written as on other chains of the family', () => {
  test.each([
    [1n, '04'],
    [42n, 'a8'],
    [69n, '1501'],
    [65_535n, 'feff0300'],
    [1_073_741_824n, '0300000040'],
    [100_000_000_000_000n, '0b00407a10f35a'],
  ])('%i', (value, bytes) => {
    // The low two bits give the size, the value sits above them, and bytes run from the lowest up.
    // 69 becomes 69 * 4 + 1 = 277, or 0x0115, written `1501`. From 2^30 on, the first byte holds
    // the count of following bytes less 4: for 10^14 that is 6 bytes, so (6 - 4) * 4 + 3 = 0x0b.
    expect(bytesToHex(compact(value))).toBe(bytes)
  })

  test('the life of a transfer', () => {
    // Sixteen bits: the low four hold log2(period) - 1, the rest the block's place within the
    // period. For 64 and 42 that is 5 + 42 * 16 = 677, or 0x02a5, stored as 0xa5, 0x02.
    expect([...mortalEra(64, 42)]).toEqual([5 + (42 % 16) * 16, 2])
    expect([...mortalEra(4, 6)]).toEqual([1 + 2 * 16, 0])
    expect([...mortalEra(4096, 4095)]).toEqual([0xfb, 0xff])
  })
})

/** Takes a transfer apart as such chains do, and checks the signature over what they would have it say. */
function read(extrinsic: string, shown: QuantusTransfer) {
  const bytes = hexToBytes(extrinsic)
  const reader = new ByteReader(bytes, 'little')
  // Reads a compact number back. For `1501` the first byte 0x15 ends in bits 01, so 2^1 - 1 = 1
  // more byte is read, and 0x0115 >> 2 is 69. In the long form the first byte carries only the
  // count, so the rest is the value unshifted.
  const number = () => {
    const first = reader.u8()
    const isLong = (first & 3) === 3
    const rest = reader.uint(isLong ? (first >> 2) + 4 : 2 ** (first & 3) - 1)
    return isLong ? rest : (BigInt(first) | (rest << 8n)) >> 2n
  }
  // The leading number is the length of everything after it. The order of evaluation matters:
  // `reader.left` is read once `number()` has moved past the prefix.
  expect(number()).toBe(BigInt(reader.left))
  expect([reader.u8(), reader.u8()]).toEqual([0x84, 0])
  const sender = reader.bytes(32)
  expect(reader.u8()).toBe(0)
  // An ML-DSA-87 signature is 4627 bytes and its public key 2592. The key travels with the
  // signature, so the check below that it hashes to the sender ties the two together.
  const signature = reader.bytes(4627)
  const publicKey = reader.bytes(2592)
  expect(sender).toEqual(quantusAccountId(publicKey))

  const start = reader.position
  const [era, nonce, tip, metadata] = [reader.u16(), number(), number(), reader.u8()]
  const callStart = reader.position
  const method = [reader.u8(), reader.u8(), reader.u8()]
  const [recipient, amount] = [reader.bytes(32), number()]
  reader.end()
  // The signed payload is ordered differently from the extrinsic: the call comes first, then the
  // era, nonce, tip and metadata byte. The versions and hashes are signed but not sent, so they
  // have to come from the request.
  const payload = concatBytes(
    bytes.subarray(callStart),
    bytes.subarray(start, callStart),
    Buffer.from(Uint32Array.of(shown.specVersion, shown.transactionVersion).buffer),
    ...[shown.genesisHash, shown.blockHash].map(hexToBytes),
    Uint8Array.of(0),
  )
  // ML-DSA mixes the context string into what is signed, so a signature made with another context,
  // or none, does not verify.
  expect(ml_dsa87.verify(signature, payload, publicKey, { context: Buffer.from('QUANTUS_EXTRINSIC') })).toBe(
    true,
  )
  return { sender, recipient, amount, method, nonce, tip, era, metadata }
}

/**
 * The era is read as one little-endian 16-bit number, as `read` does. For the valid transfer,
 * 1,000,042 leaves 42 when divided by 64, which gives 677.
 */
const said = ({ recipient, amountPlanck, keepAlive, nonce, period, blockNumber }: QuantusTransfer) => ({
  sender: quantusAddressToAccountId(me),
  recipient: quantusAddressToAccountId(recipient),
  amount: amountPlanck,
  method: [2, keepAlive ? 3 : 0, 0],
  nonce: BigInt(nonce),
  tip: 0n,
  era: Buffer.from(mortalEra(period, blockNumber)).readUInt16LE(),
  metadata: 0,
})

// 4 and 4096 are the shortest and longest periods that are signed; the refusals below try 3 and
// 4097.
test.each<[string, QuantusTransfer]>([
  ['a transfer', valid],
  ['a transfer of everything', { ...valid, keepAlive: false }],
  ['the shortest life', { ...valid, period: 4 }],
  ['the longest life', { ...valid, period: 4096 }],
])('%s says what was asked for', async (_, transfer) => {
  expect(read(await sign(transfer), transfer)).toEqual(said(transfer))
})

// 2^128 is the first amount that no longer fits 128 bits. Swapping the last character for another
// base58 digit keeps the address's form but breaks its checksum, whereas the last address is well
// formed and only carries another network's prefix.
test.each<[string, Partial<QuantusTransfer>]>([
  ['Quantus transfers must be mortal', { period: 3 }],
  ['Quantus transfers must be mortal', { period: 4097 }],
  ['Amount must be positive', { amountPlanck: 0n }],
  ['No such amount', { amountPlanck: 2n ** 128n }],
  ['Not a Quantus address', { recipient: friend.slice(0, -2) }],
  ['Bad address checksum', { recipient: friend.slice(0, -1) + (friend.endsWith('2') ? '3' : '2') }],
  ['This address is for a different network', { recipient: toSs58(new Uint8Array(32), 100) }],
])('a transfer is refused: %s', async (refusal, change) => {
  await expect(sign({ ...valid, ...change })).rejects.toThrow(refusal)
})

test('imported keys have no account there', async () => {
  await expect(sign(valid, 'imp:k1')).rejects.toThrow("Imported-key accounts can't hold Quantus")
  await expect(addressOf('imp:k1')).rejects.toThrow("Imported-key accounts can't hold Quantus")
})

test('whatever changes in a request, nothing else is signed than it shows', async () => {
  let signed = 0
  for (const transfer of mutations(valid)) {
    // A refusal is a fine outcome for a mutated request, so it is skipped, and the count
    // afterwards makes sure that enough were signed for the comparison to mean something.
    const extrinsic = await sign(transfer).catch(() => undefined)
    if (!extrinsic) continue
    signed++
    expect(read(extrinsic, transfer)).toEqual(said(transfer))
  }
  expect(signed).toBeGreaterThan(10)
})
