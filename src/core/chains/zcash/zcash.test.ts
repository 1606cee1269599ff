/*
 * Checks the Zcash v5 code against one fixed signed transaction: building it again from a known
 * key must give the same hex, and its id and expiry height must be read back from that hex. The
 * rest walks zcashValidity across the upgrade, first through heights it accepts, then through
 * those it refuses. These heights are mostly offsets from the configured nu7Height, so the
 * expectations move along with the configuration.
 */
import { secp256k1 } from '@noble/curves/secp256k1.js'
import { describe, expect, test } from 'vitest'

import { zcash } from '#config/deployment/zcash.ts'
import { payToKeyHash, zcashOutputScript } from '#core/chains/utxo/outputScript.ts'
import { encodeSized } from '#core/chains/utxo/transactionCodec.ts'
import { concatBytes } from '#lib/bytes/concatBytes.ts'
import { hash160 } from '#lib/encoding/hash160.ts'
import { bytesToHex } from '#lib/encoding/hex.ts'

import { encodeZcashTransaction, zcashSignatureHash } from './zcashTransaction.ts'
import { zcashExpiryHeightOf, zcashTxId } from './zcashTxId.ts'
import { zcashValidity } from './zcashValidity.ts'

// Signed by another wallet's library, @mayaprotocol/zcash-js, and its id computed by a third, @bitgo/utxo-lib.
const SIGNED =
  '050000800a27a7265510e7c800000000e8c62d000201aaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaa010000006a473044022038fd42d3c0ede6c1477de1ee9e6a9d48c638a2fb10e37209285f8944d467d70802202970c81f3031eb0e01127b5440b87111ccee37927979ee03703552f37abf8aa50121034f355bdcb7cc0af728ef3cceb9615d90684bb5b2ca5f859ab0f0b704075871aaffffffff02bbbbbbbbbbbbbbbbbbbbbbbbbbbbbbbbbbbbbbbbbbbbbbbbbbbbbbbbbbbbbb000000006a4730440220130e2c101d1bb07421a72bbe6ba787a0ebdeeb271060d5534ca006db24efea3c0220289559d83cd29fa57484bf6af857bfdd324413cbf2ff765fed17ff10b586165b0121034f355bdcb7cc0af728ef3cceb9615d90684bb5b2ca5f859ab0f0b704075871aaffffffff02404b4c00000000001976a9149564d9fed247986b15a2f57d0b3b032eeb28476c88ace8491e00000000001976a914fc7250a211deddc70ee5a2738de5f07817351cef88ac000000'
/**
 * In the reversed byte order that zcashTxId returns.
 */
const ID = 'f75aea4c83c7cc2fc8872a9a4a60ec0c79296d51ade06bd018f6a37f79eaffb1'

test('a transaction is signed as other wallets sign it', () => {
  const key = new Uint8Array(32).fill(0x11)
  const publicKey = secp256k1.getPublicKey(key, true)
  const lockingScript = payToKeyHash(hash160(publicKey))
  // Both coins have the same lock, and the second output pays back to it. Inputs of 7,000,000 less
  // outputs of 6,985,000 leave a fee of 15,000.
  const transaction = {
    branchId: 0xc8e71055,
    expiryHeight: 3_000_040,
    inputs: [
      { txid: `${'aa'.repeat(31)}01`, vout: 1, value: 3_000_000n },
      { txid: `${'bb'.repeat(31)}02`, vout: 0, value: 4_000_000n },
    ],
    lockingScript,
    outputs: [
      { script: zcashOutputScript('t1XVXWCvpMgBvUaed4XDqWtgQgJSu1Ghz7F'), value: 5_000_000n },
      { script: lockingScript, value: 1_985_000n },
    ],
  }
  const scripts = transaction.inputs.map((_, place) => {
    const hash = zcashSignatureHash(transaction, place)
    // The hash is already the digest to sign, so noble must not hash it again. Its nonces are
    // deterministic by default, which is why whole transactions can be compared.
    const signature = secp256k1.sign(hash, key, { prehash: false, format: 'der' })
    // The appended 1 is the hash type that zcashSignatureHash commits to. At these lengths the
    // size prefix doubles as the push opcode: 0x47 for 71 bytes of signature, 0x21 for 33 of key.
    return concatBytes(encodeSized(concatBytes(signature, Uint8Array.of(1))), encodeSized(publicKey))
  })
  expect(bytesToHex(encodeZcashTransaction(transaction, scripts))).toBe(SIGNED)
})

describe('of a signed transaction', () => {
  test('the id is known, whoever signed it', () => {
    expect([zcashTxId(SIGNED), zcashTxId(`0x${SIGNED}`)]).toEqual([ID, ID])
    // Changes a digit inside the first signature only, which the id leaves out.
    expect(zcashTxId(SIGNED.replace('47304402203', '47304402204'))).toBe(ID)
    // The first match is the sequence of the first input, which the id does cover.
    expect(zcashTxId(SIGNED.replace('ffffffff', 'feffffff'))).not.toBe(ID)
  })

  test('the last block is known', () => {
    expect(zcashExpiryHeightOf(SIGNED)).toBe(3_000_040)
    // The expiry height starts at digit 32, so a cut at 30 leaves nothing to read.
    expect(() => zcashExpiryHeightOf(SIGNED.slice(0, 30))).toThrow('Not a Zcash v5 transaction.')
  })
})

describe('a transaction is valid', () => {
  const { nu7Height, nu7BranchId } = zcash
  const current = 0x37a5165b
  // Both heights are offsets from nu7Height. From −105 the next block is −104, and 40 more give
  // −64. From −25 the sum would be 16, so it is capped at −1, the last block before the upgrade.
  test.each<[string, height: number, next: number | null, branchId: number, expiryHeight: number]>([
    ['for 40 blocks', -105, null, current, -64],
    ['until the upgrade', -25, null, current, -1],
    ['for 4 blocks at least', -6, null, current, -1],
    ['for the new rules from the upgrade on', -1, null, nu7BranchId, 40],
    ['for the new rules when a node has them earlier', -5, nu7BranchId, nu7BranchId, 36],
    ['for the present rules when a node has them longer', 5, current, current, 46],
  ])('%s', (_, height, next, branchId, expiryHeight) => {
    expect(zcashValidity(nu7Height + height, next)).toEqual({
      branchId,
      expiryHeight: nu7Height + expiryHeight,
    })
  })

  const unknown = "Zcash's current block height is unknown"
  // At −5 the next block is −4, and the cap of −1 is no more than 3 blocks beyond it, so it is
  // refused; −6 above still passes.
  test.each([
    ['just before the upgrade', nu7Height - 5, null, 'Zcash is about to upgrade (NU7).'],
    [
      'just before the upgrade, as a node says too',
      nu7Height - 5,
      current,
      'Zcash is about to upgrade (NU7).',
    ],
    ['for rules of which we know nothing', nu7Height - 105, 7, 'Zcash has upgraded past'],
    ['at no height', 0, null, unknown],
    ['at half a height', 2.5, null, unknown],
    ['below the first block', -1, null, unknown],
  ])('but not %s', (_, height, next, refusal) => {
    expect(() => zcashValidity(height, next)).toThrow(refusal)
  })
})
