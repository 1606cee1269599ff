/*
 * Signs spends on four chains and reads the results with an independent library, which also
 * computes the digests that the signatures must fit. Requests come from requestOn, which makes up
 * past transactions so that each coin has a true origin and value. Valid ones are checked field by
 * field, then the limits of the fee, then requests with a single thing wrong. Finally mutated
 * requests are signed where possible, and the result must pay and spend just what the request
 * shows.
 */
import { secp256k1 } from '@noble/curves/secp256k1.js'
import { Transaction, script } from 'bitcoinjs-lib'
import { describe, expect, test } from 'vitest'

import {
  bitcoinCashOutputScript,
  bitcoinOutputScript,
  dogecoinOutputScript,
  litecoinOutputScript,
  payToKeyHash,
} from '#core/chains/utxo/outputScript.ts'
import { hash160 } from '#lib/encoding/hash160.ts'
import { bytesToHex } from '#lib/encoding/hex.ts'
import { mutations } from '#keyring/worker/testing/mutations.ts'
import type { UtxoChain, UtxoInput, UtxoOutput } from '#keyring/core/signRequests.ts'
import { testContext } from '#keyring/worker/testing/testContext.ts'

import { signUtxoTx } from './signUtxoTx.ts'

const context = await testContext([{ id: 'k1', name: 'Imported 1', kind: 'evm', secret: '11'.repeat(32) }])
const ME = 'hd:w1:1'
/**
 * Index 1 has to match ME, as the scripts below are built from this account's addresses.
 */
const me = context.accounts()[1]
if (!me) throw new Error('No account')

const ownScripts: Record<UtxoChain, string> = {
  bitcoin: bytesToHex(bitcoinOutputScript(me.bitcoinAddress)),
  litecoin: bytesToHex(litecoinOutputScript(me.litecoinAddress)),
  dogecoin: bytesToHex(dogecoinOutputScript(me.dogecoinAddress)),
  bitcoincash: bytesToHex(bitcoinCashOutputScript(me.bitcoinCashAddress)),
}
/**
 * A script that pays to a key hash: 20 bytes of 0xab between the fixed opcodes. The sign helper
 * passes it along each time, so outputs can change while the recipient stays.
 */
const recipient = `76a914${'ab'.repeat(20)}88ac`

interface Request {
  inputs: UtxoInput[]
  outputs: UtxoOutput[]
}

/** Two coins of 3 and 4 million units, the transactions that made them, and a payment of 5 million. */
function requestOn(chain: UtxoChain): Request {
  const inputs = [3_000_000n, 4_000_000n].map((value, vout) => {
    const past = new Transaction()
    past.addInput(new Uint8Array(32).fill(vout + 1), 7)
    // A witness is in the hex but not in the id, so the signer has to leave it out when it
    // recomputes the txid.
    if (chain === 'bitcoin' || chain === 'litecoin')
      past.setWitness(0, [new Uint8Array(71), new Uint8Array(33)])
    // Puts the coin at the index that its vout says: the second transaction has an output of 1
    // unit first and the 4,000,000 behind it, so reading the wrong output gives the wrong value.
    for (let place = 0; place <= vout; place++)
      past.addOutput(Buffer.from(ownScripts[chain], 'hex'), place === vout ? value : 1n)
    return { txid: past.getId(), vout, value, previousTxHex: past.toHex() }
  })
  // 7,000,000 come in and 6,990,000 go out, which leaves a fee of 10,000.
  const outputs = [
    { scriptHex: recipient, value: 5_000_000n },
    { scriptHex: ownScripts[chain], value: 1_990_000n },
  ]
  return { inputs, outputs }
}
const sign = async (chain: UtxoChain, { inputs, outputs }: Request) =>
  Transaction.fromHex(await signUtxoTx(context, ME, chain, inputs, outputs, recipient))

describe('a spend is signed as the chain asks for', () => {
  test.each<[UtxoChain, version: number, sequence: number, hashType: number]>([
    ['bitcoin', 2, 0xfffffffd, 1],
    ['litecoin', 2, 0xfffffffd, 1],
    ['dogecoin', 1, 0xffffffff, 1],
    ['bitcoincash', 2, 0xffffffff, 0x41],
  ])('on %s', async (chain, version, sequence, hashType) => {
    const request = requestOn(chain)
    const transaction = await sign(chain, request)
    expect([transaction.version, transaction.locktime]).toEqual([version, 0])
    expect(transaction.outs.map((out) => ({ scriptHex: bytesToHex(out.script), value: out.value }))).toEqual(
      request.outputs,
    )
    for (const [place, input] of transaction.ins.entries()) {
      const { txid, vout, value } = request.inputs[place] as UtxoInput
      expect([bytesToHex(input.hash.toReversed()), input.index, input.sequence]).toEqual([
        txid,
        vout,
        sequence,
      ])
      const witness = chain === 'bitcoin' || chain === 'litecoin'
      // Both places hold the signature and then the public key: as witness items, or as pushes in
      // the input script.
      const [signed, publicKey] = (witness ? input.witness : script.decompile(input.script)) as Uint8Array[]
      if (!signed || !publicKey) throw new Error('Nothing unlocks the input')
      // Serves as the locking script on Dogecoin and Bitcoin Cash, and as the script code that a
      // witness signature is made over.
      const locking = payToKeyHash(hash160(publicKey))
      expect(ownScripts[chain]).toBe(witness ? `0014${bytesToHex(hash160(publicKey))}` : bytesToHex(locking))
      expect(signed.at(-1)).toBe(hashType)
      // Only Dogecoin uses the old digest, which leaves the coin's value out; the other three sign
      // over the value too, Bitcoin Cash among them although it has no witness.
      const digest =
        chain === 'dogecoin'
          ? transaction.hashForSignature(place, locking, hashType)
          : transaction.hashForWitnessV0(place, locking, value, hashType)
      expect(
        secp256k1.verify(signed.subarray(0, -1), digest, publicKey, { prehash: false, format: 'der' }),
      ).toBe(true)
    }
  })
})

describe('the fee', () => {
  // The limit is a tenth of what is spent or the chain's floor, whichever is more. For 1,000,000
  // units of Bitcoin a tenth is 100,000, so the floor of 200,000 counts; for 1,000,000,000 the
  // tenth, 100,000,000, does. In the Litecoin row both are 100,000.
  test.each<[UtxoChain, spent: bigint, most: bigint]>([
    ['bitcoin', 1_000_000n, 200_000n],
    ['bitcoin', 1_000_000_000n, 100_000_000n],
    ['litecoin', 1_000_000n, 100_000n],
  ])('on %s of %i may be %i and no more', async (chain, value, most) => {
    // A single coin with a witness needs no previous transaction, so these requests do without
    // one.
    const spend = (fee: bigint) =>
      sign(chain, {
        inputs: [{ txid: 'aa'.repeat(32), vout: 0, value }],
        outputs: [{ scriptHex: recipient, value: value - fee }],
      })
    expect((await spend(most)).outs[0]?.value).toBe(value - most)
    await expect(spend(most + 1n)).rejects.toThrow(
      'Refusing to sign: the implied network fee is implausibly large.',
    )
    expect((await spend(0n)).outs[0]?.value).toBe(value)
    await expect(spend(-1n)).rejects.toThrow('Refusing to sign: outputs exceed inputs.')
  })
})

describe('a spend is refused', () => {
  const third = 'Refusing to sign: an output pays neither the recipient nor your change address.'
  const changed = (request: Request, input: Partial<UtxoInput>): Request => ({
    ...request,
    inputs: request.inputs.map((one, place) => (place === 0 ? { ...one, ...input } : one)),
  })
  const doge = requestOn('dogecoin')
  const bitcoin = requestOn('bitcoin')
  const payingTo = (place: number, scriptHex: string): Request => ({
    ...bitcoin,
    outputs: bitcoin.outputs.map((one, at) => (at === place ? { ...one, scriptHex } : one)),
  })
  // The second case keeps the account's own key hash, cut out behind 0014, but wraps it in another
  // script; change must match the expected script byte for byte. The value of 2,999,999 is one
  // unit off, which is enough, since values must be equal.
  test.each<[string, UtxoChain, Request, string]>([
    ['when an output goes to a third party', 'bitcoin', payingTo(0, recipient.replace('ab', 'ac')), third],
    [
      'when its change goes to another form of the address',
      'bitcoin',
      payingTo(1, `76a914${ownScripts.bitcoin.slice(4)}88ac`),
      third,
    ],
    [
      'when a coin comes without the transaction that made it',
      'dogecoin',
      changed(doge, { previousTxHex: '' }),
      'Refusing to sign: the transaction that a coin comes from is missing.',
    ],
    [
      // Signed twice over different lies, two coins would make one transaction whose fee is a fortune.
      'when one of several coins with witnesses does',
      'bitcoin',
      changed(bitcoin, { previousTxHex: '' }),
      'Refusing to sign: the transaction that a coin comes from is missing.',
    ],
    [
      'when one of several coins with witnesses lies about its worth',
      'litecoin',
      changed(requestOn('litecoin'), { value: 2_999_999n }),
      'Refusing to sign: a coin is not worth what the explorer said.',
    ],
    [
      'when a coin comes from another transaction',
      'dogecoin',
      changed(doge, { previousTxHex: doge.inputs[1]?.previousTxHex ?? '' }),
      "Refusing to sign: a coin doesn't come from the transaction it names.",
    ],
    [
      'when a coin is worth more than it says',
      'dogecoin',
      changed(doge, { value: 2_999_999n }),
      'Refusing to sign: a coin is not worth what the explorer said.',
    ],
  ])('%s', async (_, chain, request, refusal) => {
    await expect(sign(chain, request)).rejects.toThrow(refusal)
    // Nothing else was wrong with it.
    expect((await sign(chain, requestOn(chain))).outs).toHaveLength(2)
  })

  test('for an imported key', async () => {
    const { inputs, outputs } = requestOn('bitcoin')
    await expect(signUtxoTx(context, 'imp:k1', 'bitcoin', inputs, outputs, recipient)).rejects.toThrow(
      "Imported-key accounts can't hold UTXO coins",
    )
  })
})

test.each<UtxoChain>(['bitcoin', 'dogecoin', 'bitcoincash'])(
  'whatever changes in a request on %s, nothing else is signed than it shows',
  async (chain) => {
    const valid = requestOn(chain)
    // The real values by coin, kept apart from the request, whose own values may be mutated.
    const coins = new Map(valid.inputs.map((coin) => [`${coin.txid}:${coin.vout}`, coin.value]))
    let signed = 0
    for (const request of mutations(valid)) {
      const transaction = await sign(chain, request).catch(() => undefined)
      if (!transaction) continue
      signed++
      const paid = transaction.outs.map((out) => ({ scriptHex: bytesToHex(out.script), value: out.value }))
      // Signed scripts are read back from bytes as lower case, so the request's are lowered to
      // match.
      expect(paid).toEqual(
        request.outputs.map(({ scriptHex, value }) => ({ scriptHex: scriptHex.toLowerCase(), value })),
      )
      expect(paid.every(({ scriptHex }) => [recipient, ownScripts[chain]].includes(scriptHex))).toBe(true)
      // Here every signed coin is a real one, so the fee is what it seems.
      const spent = transaction.ins.map(({ hash, index }) =>
        coins.get(`${bytesToHex(hash.toReversed())}:${index}`),
      )
      // A coin that doesn't exist is missing from the map and gives undefined, which fails the
      // comparison with a value.
      expect(spent).toEqual(request.inputs.map(({ value }) => value))
    }
    // Makes sure that the loop did compare something and didn't just skip refusals.
    expect(signed).toBeGreaterThan(3)
  },
)
