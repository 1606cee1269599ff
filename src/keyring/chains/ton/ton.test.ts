/*
 * Compares the TON signer with the chain's own library: both build the same transfer from one
 * request, and the two base64 messages must be equal. The library's keys are derived here on their
 * own, from the phrase and the path, so a wrong derivation in the signer shows up as a different
 * message. Refusals are checked by their text. At the end, mutated requests go through the signer,
 * and whatever it signs is taken apart again and compared with the request.
 */
import {
  Address,
  Cell,
  beginCell,
  comment as commentBody,
  external,
  internal,
  loadMessage,
  loadMessageRelaxed,
  storeMessage,
} from '@ton/core'
import { deriveEd25519Path, keyPairFromSeed, signVerify } from '@ton/crypto'
import { WalletContractV4 } from '@ton/ton'
import { mnemonicToSeedSync } from '@scure/bip39'
import { describe, expect, test } from 'vitest'

import { mutations } from '#keyring/worker/testing/mutations.ts'
import type { TonMessage, TonMessageBase, TonTransfer } from '#keyring/core/signRequests.ts'
import { TEST_PHRASE, testContext } from '#keyring/worker/testing/testContext.ts'

import { signTonMessage, signTonTransfer } from './signTon.ts'

const context = await testContext([{ id: 'k1', name: 'Imported 1', kind: 'evm', secret: '11'.repeat(32) }])
/**
 * The last step of the path is the account's index, so it has to stay in line with 'hd:w1:1',
 * which the tests sign with. Another number here gives another wallet and fails the comparisons.
 */
const keys = keyPairFromSeed(
  await deriveEd25519Path(Buffer.from(mnemonicToSeedSync(TEST_PHRASE)), [44, 607, 1]),
)
const wallet = WalletContractV4.create({ workchain: 0, publicKey: keys.publicKey })
const FRIEND = Address.parseRaw(`0:${'ab'.repeat(31)}c1`)

const valid: TonTransfer = {
  toAddress: FRIEND.toString(),
  amount: 2_500_000_001n,
  seqno: 7,
  validUntilSecs: 1_800_000_060,
  bounce: false,
  comment: 'rent é',
}
/**
 * Leaves the comment out as a property, which is another case than an empty string; both must end
 * in an empty body.
 */
const { comment: _, ...silent } = valid
const sign = async (transfer: TonTransfer, accountId = 'hd:w1:1') =>
  signTonTransfer(context, accountId, transfer)

/** The same message from the chain's own library. */
function theirs(
  { toAddress, amount, seqno, validUntilSecs, bounce, sendMode = 3 }: TonMessageBase,
  body: Cell,
) {
  const message = wallet.createTransfer({
    seqno,
    sendMode,
    secretKey: keys.secretKey,
    timeout: validUntilSecs,
    messages: [internal({ to: Address.parse(toAddress), value: amount, bounce, body })],
  })
  // A wallet with seqno 0 isn't deployed yet, so its first message has to bring the code and data
  // along; later ones carry none.
  const whole = external({ to: wallet.address, body: message, init: seqno === 0 ? wallet.init : null })
  return beginCell()
    .store(storeMessage(whole))
    .endCell()
    .toBoc({ idx: false, crc32: false })
    .toString('base64')
}

describe("a transfer is the one that the chain's own library signs", () => {
  test.each<[string, TonTransfer, Cell]>([
    ['with a comment', valid, commentBody('rent é')],
    ['without a comment', silent, Cell.EMPTY],
    ['with an empty comment', { ...valid, comment: '' }, Cell.EMPTY],
    [
      'with a comment that fills its cell',
      { ...valid, comment: 'x'.repeat(123) },
      commentBody('x'.repeat(123)),
    ],
    ['that deploys the wallet', { ...valid, seqno: 0 }, commentBody('rent é')],
    ['that comes back if need be', { ...silent, bounce: true }, Cell.EMPTY],
    ['of everything', { ...silent, sendMode: 128 }, Cell.EMPTY],
    ['of nothing', { ...silent, amount: 0n }, Cell.EMPTY],
    ['to a raw address', { ...silent, toAddress: FRIEND.toRawString() }, Cell.EMPTY],
    ['to the masterchain', { ...silent, toAddress: `-1:${'5'.repeat(64)}` }, Cell.EMPTY],
  ])('%s', async (_name, transfer, body) => {
    expect(await sign(transfer)).toBe(theirs(transfer, body))
  })

  test('to every form of an address', async () => {
    // The forms differ in flags and alphabet but name the same account, and the set collapses
    // equal messages into one. If the bounceable flag of a form leaked into the message, a second
    // entry would appear, since silent sets bounce to false.
    const forms = [{ bounceable: false }, { urlSafe: false }, { testOnly: true }].map((form) =>
      FRIEND.toString(form),
    )
    const signed = await Promise.all(forms.map((toAddress) => sign({ ...silent, toAddress })))
    expect(new Set(signed)).toEqual(new Set([theirs(silent, Cell.EMPTY)]))
  })
})

describe('the body that an exchange wrote is carried as it is', () => {
  const leaf = beginCell().storeUint(5, 3).endCell()
  const wide = beginCell().storeBuffer(Buffer.alloc(127, 7)).storeRef(leaf).endCell()
  // Leaf is referred to twice, from here and from wide, so a reader has to cope with a cell that
  // has two parents.
  const body = beginCell()
    .storeUint(0x0f8a7ea5, 32)
    .storeRef(wide)
    .storeRef(leaf)
    .storeRef(Cell.EMPTY)
    .endCell()
  test.each([
    ['plain', { idx: false, crc32: false }],
    ['with an index and a checksum', { idx: true, crc32: true }],
  ])('%s', async (_name, form) => {
    const message: TonMessage = { ...silent, bodyBocB64: body.toBoc(form).toString('base64') }
    // The index and the checksum belong to the envelope around the cells, so they must leave no
    // trace in what is signed.
    expect(await signTonMessage(context, 'hd:w1:1', message)).toBe(theirs(silent, body))
  })

  test.each([
    ['that is none', 'te6ccgECFAEA', 'The data ends too early.'],
    ['of another format', 'aGVsbG8=', 'bad BOC magic'],
    // One cell that refers to itself.
    ['without an end', 'te6cckEBAQEAAwABAAAA', 'A TON cell refers to one that is not there.'],
  ])('but not one %s', async (_name, bodyBocB64, refusal) => {
    // The async wrapper turns an error that is thrown at once into a rejection, so the expectation
    // sees either kind.
    const attempt = async () => signTonMessage(context, 'hd:w1:1', { ...silent, bodyBocB64 })
    await expect(attempt()).rejects.toThrow(refusal)
  })
})

// The longest comment is 123 bytes: four bytes mark the body as text, and 127 bytes make 1016
// bits. One more byte gives 1024, past the 1023 that a cell holds.
test.each([
  [
    'to a misspelt address',
    { ...valid, toAddress: valid.toAddress.replace('q', 'r') },
    'Bad TON address checksum',
  ],
  ['to half an address', { ...valid, toAddress: valid.toAddress.slice(0, 40) }, 'Invalid TON address'],
  ['with a comment that is too long', { ...valid, comment: 'x'.repeat(124) }, 'at most 1023 bits'],
])('a transfer %s is refused', async (_name, transfer, refusal) => {
  await expect(sign(transfer)).rejects.toThrow(refusal)
})

test('imported keys sign nothing there', async () => {
  await expect(sign(valid, 'imp:k1')).rejects.toThrow("Imported-key accounts can't hold TON")
})

/** What the chain finds in a message, whose signature it checks. */
function read(bagOfCells: string) {
  const { body } = loadMessage(Cell.fromBase64(bagOfCells).beginParse())
  const slice = body.beginParse()
  const signature = slice.loadBuffer(64)
  // The signature covers the hash of everything behind its own 64 bytes, so this check has to come
  // before more is read from the slice.
  expect(signVerify(slice.asCell().hash(), signature, keys.publicKey)).toBe(true)
  // The wallet's id comes first and is passed over. After the expiry and the seqno, 16 more bits
  // hold the operation and the send mode, ahead of the reference to the inner message.
  slice.skip(32)
  const [validUntilSecs, seqno] = [slice.loadUint(32), slice.loadUint(32)]
  slice.skip(16)
  const { info, body: text } = loadMessageRelaxed(slice.loadRef().beginParse())
  // A second reference would be a second payment under the same signature.
  expect(slice.remainingRefs).toBe(0)
  if (info.type !== 'internal') throw new Error('The wallet sends something else.')
  return {
    to: info.dest.toRawString(),
    amount: info.value.coins,
    bounce: info.bounce,
    seqno,
    validUntilSecs,
    comment: text.bits.length > 0 ? text.beginParse().skip(32).loadStringTail() : '',
  }
}

test('whatever changes in a request, nothing else is signed than it shows', async () => {
  let signed = 0
  for (const transfer of mutations(valid)) {
    // A refusal is a fine outcome for a changed request, so it is skipped; only what got signed
    // has to match.
    const message = await sign(transfer).catch(() => undefined)
    if (!message) continue
    signed++
    const { toAddress, amount, bounce, seqno, validUntilSecs, comment = '' } = transfer
    expect(read(message)).toEqual({
      to: Address.parse(toAddress.trim()).toRawString(),
      amount,
      bounce: Boolean(bounce),
      seqno,
      validUntilSecs,
      comment,
    })
  }
  // Without this floor, a signer that refused everything would pass the loop unnoticed.
  expect(signed).toBeGreaterThan(30)
})
