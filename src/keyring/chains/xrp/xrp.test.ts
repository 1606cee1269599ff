import { type Payment, Wallet, decode } from 'xrpl'
import { describe, expect, test } from 'vitest'

import { mutations } from '#keyring/worker/testing/mutations.ts'
import type { XrpPayment } from '#keyring/core/signRequests.ts'
import { TEST_PHRASE, testContext } from '#keyring/worker/testing/testContext.ts'

import { signXrpPayment } from './signXrpPayment.ts'

const context = await testContext([{ id: 'k1', name: 'Imported 1', kind: 'evm', secret: '11'.repeat(32) }])
const theirs = Wallet.fromMnemonic(TEST_PHRASE, {
  mnemonicEncoding: 'bip39',
  derivationPath: "m/44'/144'/0'/0/1",
})
const valid: XrpPayment = {
  destination: 'rHsMGQEkVNJmpGWs8XUBoTBiAAbwxZN5v3',
  amountDrops: 25_000_000n,
  feeDrops: 12n,
  sequence: 7,
  lastLedgerSequence: 90_000_000,
  destinationTag: 1234,
}
const sign = async (payment: XrpPayment, accountId = 'hd:w1:1') => signXrpPayment(context, accountId, payment)

const shown = (payment: XrpPayment): Payment => ({
  TransactionType: 'Payment',
  Flags: 0x80000000,
  Account: theirs.address,
  Destination: payment.destination.trim(),
  Amount: String(payment.amountDrops),
  Fee: String(payment.feeDrops),
  Sequence: payment.sequence,
  LastLedgerSequence: payment.lastLedgerSequence,
  ...(payment.destinationTag === undefined ? {} : { DestinationTag: payment.destinationTag }),
})

describe("a payment is the one that the chain's own library signs", () => {
  const { destinationTag: _, ...untagged } = valid
  test.each([
    ['with a tag', valid],
    ['with tag 0', { ...valid, destinationTag: 0 }],
    ['without a tag', untagged],
    ['of a drop', { ...valid, amountDrops: 1n }],
    ['of all XRP', { ...valid, amountDrops: 10n ** 17n }],
  ])('%s', async (_name, payment) => {
    expect(await sign(payment)).toBe(theirs.sign(shown(payment)).tx_blob)
  })
})

test.each([
  [
    'to a misspelt address',
    { ...valid, destination: 'rHsMGQEkVNJmpGWs8XUBoTBiAAbwxZN5v4' },
    'hd:w1:0',
    'Bad XRP checksum',
  ],
  [
    'to an address with a tag in it',
    { ...valid, destination: 'XVLhHMPHU98es4dbozjVtdWzVrDjtV18pX8yuPT7y4xaEHi' },
    'hd:w1:0',
    'Invalid XRP address length',
  ],
  [
    'of an amount that would be read as another',
    { ...valid, amountDrops: 2n ** 62n },
    'hd:w1:0',
    'No such amount',
  ],
  ['of an imported key', valid, 'imp:k1', "Imported-key accounts can't hold XRP"],
])('a payment %s is refused', async (_, payment, accountId, refusal) => {
  await expect(sign(payment, accountId)).rejects.toThrow(refusal)
})

test('whatever changes in a request, nothing else is signed than it shows', async () => {
  let signed = 0
  for (const payment of mutations(valid)) {
    const blob = await sign(payment).catch(() => undefined)
    if (!blob) continue
    signed++
    const { SigningPubKey, TxnSignature, ...fields } = decode(blob)
    expect([SigningPubKey, typeof TxnSignature]).toEqual([theirs.publicKey, 'string'])
    expect(fields).toEqual(shown(payment))
  }
  expect(signed).toBeGreaterThan(10)
})
