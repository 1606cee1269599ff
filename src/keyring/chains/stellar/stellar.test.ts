/*
 * Has the stellar-base library open the envelopes that the signer writes, and compares what it
 * finds with what the request said. The helper read() checks the signature and the single native
 * payment on the way, while shown() works out the expected fields from the request. Fixed cases,
 * refusals and mutated payments all go through the same signing helper.
 */
import { Keypair, Networks, type Operation, Transaction } from '@stellar/stellar-base'
import { describe, expect, test } from 'vitest'

import { mutations } from '#keyring/worker/testing/mutations.ts'
import type { StellarPayment } from '#keyring/core/signRequests.ts'
import { testContext } from '#keyring/worker/testing/testContext.ts'

import { signStellarPayment } from './signStellarPayment.ts'

const context = await testContext([{ id: 'k1', name: 'Imported 1', kind: 'evm', secret: '11'.repeat(32) }])
const me = context.accounts()[1]?.stellarAddress ?? ''
const valid: StellarPayment = {
  destination: 'GB3JDWCQJCWMJ3IILWIGDTQJJC5567PGVEVXSCVPEQOTDN64VJBDQBYX',
  amountStroops: 25_000_001n,
  sequence: 2n ** 40n,
  fee: 100,
  network: 'mainnet',
  memoText: 'rent é',
}
const sign = async (payment: StellarPayment, accountId = 'hd:w1:1') =>
  signStellarPayment(context, accountId, payment)

/** What the chain's own library finds in an envelope, whose signature it checks. */
function read(envelope: string, network: StellarPayment['network']) {
  // The passphrase is part of the hash, so the check below fails if the signer used another
  // network.
  const transaction = new Transaction(envelope, network === 'testnet' ? Networks.TESTNET : Networks.PUBLIC)
  const [signature] = transaction.signatures
  expect(
    Keypair.fromPublicKey(me).verify(transaction.hash(), Buffer.from(signature?.signature() ?? [])),
  ).toBe(true)
  // The hint is the short piece of the public key that tells a verifier which signer to try.
  expect(signature?.hint()).toEqual(Keypair.fromPublicKey(me).signatureHint())
  const operation = transaction.operations[0] as Operation.Payment
  expect(transaction.operations).toHaveLength(1)
  expect(operation.asset.isNative()).toBe(true)
  return {
    source: transaction.source,
    destination: operation.destination,
    amount: operation.amount,
    sequence: transaction.sequence,
    fee: transaction.fee,
    memo: transaction.memo.value?.toString() ?? '',
  }
}

/**
 * Stroops become a decimal with seven places: 25,000,001 gives 2 and a remainder of 5000001, so
 * "2.5000001". The padding keeps 10,000,001 from reading "1.1". The request holds the last used
 * sequence, so the transaction shows one more.
 */
const shown = ({ destination, amountStroops, sequence, fee, memoText = '' }: StellarPayment) => ({
  source: me,
  destination: destination.trim(),
  amount: `${amountStroops / 10_000_000n}.${String(amountStroops % 10_000_000n).padStart(7, '0')}`,
  sequence: String(sequence + 1n),
  fee: String(fee),
  memo: memoText,
})

describe("the chain's own library reads a payment", () => {
  // Takes the memo out altogether, so that a missing field is tried as well as an empty one.
  const { memoText: _, ...silent } = valid
  test.each<[string, StellarPayment]>([
    ['with a memo', valid],
    ['without a memo', silent],
    ['with an empty memo', { ...valid, memoText: '' }],
    ['on the test network', { ...valid, network: 'testnet' }],
  ])('%s', async (_name, payment) => {
    expect(read(await sign(payment), payment.network)).toEqual(shown(payment))
  })
})

test.each<[string, StellarPayment, string, string]>([
  [
    'to a secret key',
    { ...valid, destination: 'SBUV3MRWKNS6AYKZ6E6MOUVF2OYMON3MIUASWL3JLY5E3ISDJFELYBRZ' },
    'hd:w1:0',
    'Not a Stellar ed25519 public address',
  ],
  [
    'of an amount that would be read as negative',
    { ...valid, amountStroops: 2n ** 63n },
    'hd:w1:0',
    '63 bits',
  ],
  ['of an imported key', valid, 'imp:k1', "Imported-key accounts can't hold Stellar"],
])('a payment %s is refused', async (_, payment, accountId, refusal) => {
  await expect(sign(payment, accountId)).rejects.toThrow(refusal)
})

test('whatever changes in a request, nothing else is signed than it shows', async () => {
  let signed = 0
  for (const payment of mutations(valid)) {
    const envelope = await sign(payment).catch(() => undefined)
    // A refusal is a fair answer to a mutated payment; only signed ones are compared.
    if (!envelope) continue
    signed++
    expect(read(envelope, payment.network)).toEqual(shown(payment))
  }
  // Makes sure that enough mutations were signed for the comparison to mean something.
  expect(signed).toBeGreaterThan(10)
})
