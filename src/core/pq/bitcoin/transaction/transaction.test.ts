/*
 * Checks the transaction code from bytes up to whole spends. Serializing, ids, sizes and signature
 * hashes are compared with bitcoinjs-lib, so they don't rest on this code's own word. Signatures,
 * addresses, dust limits and size estimates are held against fixed values, and broken input must
 * fail with its own message.
 */
import { Transaction } from 'bitcoinjs-lib'
import { describe, expect, test } from 'vitest'

import { payToWitness } from '#core/chains/utxo/outputScript.ts'
import { toSegwitAddress } from '#lib/encoding/bech32.ts'
import { bytesToHex, hexToBytes } from '#lib/encoding/hex.ts'

import { addressToScript } from './addressToScript.ts'
import { derSignature } from './derSignature.ts'
import { levelSpendVsize } from './levelSpendVsize.ts'
import { ANCHOR_SCRIPT, dustThreshold, spendTemplate } from './spendTemplate.ts'
import { parseTx, serializeTx, sighash, txidOf, type VaultTx, vsizeOf } from './VaultTx.ts'

const p2wpkh = payToWitness(0, new Uint8Array(20).fill(1))
const p2wsh = payToWitness(0, new Uint8Array(32).fill(2))

/**
 * The two inputs differ in every field but the script, so a mix-up shows. The second witness item
 * is empty, and must survive as an item of length zero.
 */
const input = (at: number) => ({
  txid: `${at}${'a'.repeat(63)}`,
  vout: at,
  sequence: 0x80000000 + at,
  scriptSig: new Uint8Array(),
  witness: [Uint8Array.of(at, at), new Uint8Array()],
})
/**
 * 2 ** 33 does not fit in 32 bits, so the upper half of an output's value is tested as well.
 */
const tx: VaultTx = {
  version: 2,
  inputs: [input(1), input(2)],
  outputs: [
    { script: p2wpkh, value: 1000n },
    { script: p2wsh, value: 2n ** 33n },
  ],
  lockTime: 500_000_001,
}

describe('a transaction', () => {
  test('is written and read as the Bitcoin library does', () => {
    const hex = bytesToHex(serializeTx(tx))
    const theirs = Transaction.fromHex(hex)
    expect([txidOf(tx), vsizeOf(tx)]).toEqual([theirs.getId(), theirs.virtualSize()])
    expect(parseTx(hexToBytes(hex))).toEqual(tx)
    const bare = { ...tx, inputs: tx.inputs.map((one) => ({ ...one, witness: [] })) }
    // Without any witness the default form must equal the one that leaves witnesses out.
    expect(serializeTx(bare)).toEqual(serializeTx(tx, false))
  })

  // All, none and the single output, each also for one input only; the second input has the second output, a third none.
  test.each([1, 2, 3, 0x81, 0x82, 0x83, 0])(
    'is hashed for signatures of type %i as the library does',
    (type) => {
      const theirs = Transaction.fromHex(bytesToHex(serializeTx(tx)))
      for (const place of [0, 1])
        expect(sighash(tx, place, p2wsh, 7000n, type)).toEqual(
          theirs.hashForWitnessV0(place, p2wsh, 7000n, type),
        )
      // Now one output is left for two inputs, so the second input has no output of its own, which
      // matters for the types that sign a single output. `shift` does the same to the library's
      // copy.
      const short = { ...tx, outputs: tx.outputs.slice(1) }
      theirs.outs.shift()
      expect(sighash(short, 1, p2wsh, 7000n, type)).toEqual(theirs.hashForWitnessV0(1, p2wsh, 7000n, type))
    },
  )

  test('that goes on behind its end, or has a wrong flag, is refused', () => {
    const bytes = serializeTx(tx)
    expect(() => parseTx(Uint8Array.of(...bytes, 0))).toThrow('trailing bytes after the transaction')
    // Bytes 0 to 3 are the version, byte 4 is the zero marker and byte 5 the flag. `with` returns
    // a copy, so the next line still starts from good bytes.
    expect(() => parseTx(bytes.with(5, 2))).toThrow('bad segwit flag')
    // Cuts into the locktime, the last field.
    expect(() => parseTx(bytes.subarray(0, -1))).toThrow('ends too early')
  })
})

test('signatures are strict DER', () => {
  // 1 takes one byte, but 0x80 has its top bit set and gets a zero in front. The integers take 3
  // and 4 bytes with their headers, hence the length 07; the last 01 is the hash type.
  expect(bytesToHex(derSignature(1n, 0x80n))).toBe('300702010102020080' + '01')
  expect(() => derSignature(0n, 1n)).toThrow('DER integer must be positive')
})

// The three base58 addresses carry the same 20 bytes, so only the version byte decides their
// scripts. The regtest address is in upper case, which must work too.
describe('the script of a destination', () => {
  test.each([
    ['mainnet', 'bc1qcr8te4kr609gcawutmrza0j4xv80jy8z306fyu', '0014c0cebcd6c3d3ca8c75dc5ec62ebe55330ef910e2'],
    ['mainnet', '1BpEi6DfDAUFd7GtittLSdBeYJvcoaVggu', '76a91476a04053bda0a88bda5177b86a15c3b29f55987388ac'],
    ['mainnet', '3CWFddi6m4ndiGyKqzYvsFYagqDLPVMTzC', 'a91476a04053bda0a88bda5177b86a15c3b29f55987387'],
    ['testnet4', 'mrLC19Je2BuWQDkWSTriGYPyQJXKkkBmCx', '76a91476a04053bda0a88bda5177b86a15c3b29f55987388ac'],
    ['testnet4', toSegwitAddress('tb', 1, new Uint8Array(32)), `5120${'00'.repeat(32)}`],
    ['regtest', toSegwitAddress('bcrt', 0, new Uint8Array(20)).toUpperCase(), `0014${'00'.repeat(20)}`],
  ] as const)('on %s of %s', (network, address, script) => {
    expect(bytesToHex(addressToScript(address, network))).toBe(script)
  })

  // A mainnet witness address lacks the testnet4 prefix, so it falls through to base58 and fails
  // there on a letter, not with the message about networks.
  test.each([
    ['regtest', '1BpEi6DfDAUFd7GtittLSdBeYJvcoaVggu', 'address is for another network'],
    ['testnet4', 'bc1qcr8te4kr609gcawutmrza0j4xv80jy8z306fyu', 'Unknown letter'],
    [
      'mainnet',
      'bc1pw508d6qejxtdg4y5r3zarvary0c5xw7kw508d6qejxtdg4y5r3zarvary0c5xw7k7grplx',
      'a version 1+ address must use bech32m',
    ],
    ['mainnet', toSegwitAddress('bc', 0, new Uint8Array(25)), 'bad version 0 program length'],
    ['mainnet', toSegwitAddress('bc', 17, new Uint8Array(20)), 'bad witness program'],
  ] as const)('on %s of %s is refused', (network, address, refusal) => {
    expect(() => addressToScript(address, network)).toThrow(refusal)
  })
})

describe('a spend', () => {
  const coin = { txid: 'ab'.repeat(32), vout: 1, value: 10_000n }

  test.each([
    [ANCHOR_SCRIPT, 240n],
    [p2wpkh, 294n],
    [p2wsh, 330n],
    [addressToScript('1BpEi6DfDAUFd7GtittLSdBeYJvcoaVggu', 'mainnet'), 546n],
  ])('%# holds at least what nodes pass on', (script, dust) => {
    expect(dustThreshold(script)).toBe(dust)
    // The limit itself is allowed, and one satoshi less is not.
    expect(spendTemplate(coin, [{ script, value: dust }]).outputs).toHaveLength(1)
    expect(() => spendTemplate(coin, [{ script, value: dust - 1n }])).toThrow('below the dust threshold')
  })

  test('may leave a note that holds nothing', () => {
    expect(dustThreshold(Uint8Array.of(0x6a))).toBe(0n)
  })

  test('pays no more than there is', () => {
    // One satoshi more than the coin holds, and far above the dust limit, so that it is the sum
    // that is refused.
    expect(() => spendTemplate(coin, [{ script: p2wpkh, value: 10_001n }])).toThrow('exceed the vault output')
    expect(() => spendTemplate(coin, [])).toThrow('a spend needs an output')
  })

  // The numbers hang together: change adds an output of 8 + 1 + 34 = 43 bytes, which takes 1074 to
  // 1117, and a destination script of 34 bytes instead of 22 adds 12 more, up to 1129. The levels
  // ending in 2 show the same steps from 1193.
  test.each([
    ['fast', p2wpkh, false, 1074],
    ['slow', p2wpkh, true, 1117],
    ['fast', p2wsh, true, 1129],
    ['fast2', p2wpkh, false, 1193],
    ['slow2', p2wpkh, true, 1236],
    ['fast2', p2wsh, true, 1248],
  ] as const)('at the level %s has its size', (level, destination, hasChange, vsize) => {
    expect(levelSpendVsize(level, destination, hasChange)).toBe(vsize)
  })
})
