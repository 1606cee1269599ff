/*
 * Follows receipts from signing to witness, proof, bundle and verification, with the circuit
 * loaded through `nodeCircuits`. The circuit tests only execute a witness, which is enough to see
 * whether its constraints hold. One proof is made in `beforeAll` and shared by the bundle tests.
 * The tests of a run use made-up hashes and empty proofs, because `checkBundleChain` reads nothing
 * but the claims.
 */
import { privateKeyToAccount } from 'viem/accounts'
import { beforeAll, describe, expect, test } from 'vitest'

import { executorOf } from '#lib/circuits/proveInputs.ts'
import { nodeCircuits } from '#lib/circuits/testing/nodeCircuits.ts'
import type { AgentReceipt, ReceiptStatus } from '#receipts/core/receipt.ts'
import { receiptHash, receiptSigningText } from '#receipts/core/receiptHash.ts'

import { checkBundleChain } from './checkBundleChain.ts'
import { type ReceiptProofBundle, decodeProofBundle, encodeProofBundle } from './core/proofBundle.ts'
import { RECEIPT_CIRCUIT, proveReceipts } from './proveReceipts.ts'
import { receiptWitness, whyNotProvable } from './receiptWitness.ts'
import { verifyProofBundle } from './verifyProofBundle.ts'

const owner = privateKeyToAccount(`0x${'11'.repeat(32)}`)
const stranger = privateKeyToAccount(`0x${'22'.repeat(32)}`)
/**
 * Awaited at the top level, so the name, key hash and gate count are there before any test is
 * registered.
 */
const { circuit, vkHash, gates } = await nodeCircuits.load(RECEIPT_CIRCUIT)

/**
 * `changes` go in before signing, so the signature covers them: a receipt from here is validly
 * signed however odd its content. To get a bad signature, change the result instead.
 */
async function signed(changes: Partial<AgentReceipt> = {}, by = owner): Promise<AgentReceipt> {
  const body: AgentReceipt = {
    v: 1,
    id: 'f3b0c4a2-0000-4000-8000-000000000001',
    proposedAt: 1000,
    nonce: 1,
    prev: null,
    prompt: 'Пошли Бобу 2 MON',
    agent: {
      provider: 'local',
      model: 'm',
      manualHash: `0x${'01'.repeat(32)}`,
      permissions: { maxTradeUsd: null, disabledTools: [], privacyEnabled: true },
    },
    action: { tool: 'send', args: { to: 'bob.eth', amount: '2' } },
    decision: { status: 'approved', decidedAt: 2000 },
    ...changes,
  }
  const signature = await by.signMessage({ message: receiptSigningText(body) })
  return { ...body, signer: { scheme: 'eip191', address: by.address, signature, signedAt: 3000 } }
}

const decided = (status: ReceiptStatus): Partial<AgentReceipt> => ({ decision: { status, decidedAt: 2000 } })

/**
 * Each receipt links to the hash of the one before. A chain that starts after 1 has no real
 * predecessor, so its first `prev` is filler: `chainOf(3, 5)` gives #5 with 0xabab…, then #6 and
 * #7 with true hashes.
 */
async function chainOf(length: number, from = 1): Promise<AgentReceipt[]> {
  const receipts: AgentReceipt[] = []
  for (let nonce = from; nonce < from + length; nonce++) {
    const last = receipts.at(-1)
    receipts.push(
      await signed({ nonce, prev: last ? receiptHash(last) : nonce === 1 ? null : `0x${'ab'.repeat(32)}` }),
    )
  }
  return receipts
}

describe('the circuit', () => {
  // Executes without proving. It rejects when a constraint isn't met.
  const run = async (inputs: ReturnType<typeof receiptWitness>['inputs']) =>
    executorOf(await nodeCircuits.load(RECEIPT_CIRCUIT)).execute(inputs)
  const execution = { chainId: 'monad', hash: `0x${'cd'.repeat(32)}`, summary: 's', recordedAt: 1 }

  // These sit at the edges of the format: no predecessor, the longest nonce allowed, and a tool
  // name whose length differs between string and bytes. Each 🧾 is two units in a string but four
  // bytes in UTF-8, so line offsets counted in string units would be four too small after it.
  test.each<[string, Partial<AgentReceipt>]>([
    ['the first, approved', { execution }],
    ['declined, with a predecessor', { ...decided('declined'), nonce: 2, prev: `0x${'0f'.repeat(32)}` }],
    ['expired, nine digits', { ...decided('expired'), nonce: 999_999_999, prev: `0x${'f0'.repeat(32)}` }],
    ['by policy, in letters of four bytes', { ...decided('policy'), action: { tool: '🧾🧾', args: {} } }],
  ])('takes a receipt: %s', async (_, changes) => {
    await expect(run(receiptWitness(await signed(changes)).inputs)).resolves.toBeDefined()
  })

  test('takes no other claim about the same signature', async () => {
    const receipt = await signed({ nonce: 12, prev: `0x${'0f'.repeat(32)}` })
    const { inputs } = receiptWitness(receipt)
    const bytes = (byte: number, length: number) => Array.from({ length }, () => byte)
    // One input is replaced at a time while the rest stay true, so each has to be bound by the
    // circuit on its own. `prev` differs from the real hash in its last byte only. `nonce_len` 1
    // covers just the "1" of "12", and `msg_len` less 66 cuts off the "0x" and 64 digits of the
    // hash at the end of the text.
    const lies = {
      signer: bytes(1, 20),
      nonce: 1,
      decision: 2,
      has_prev: false,
      prev: bytes(15, 31).concat(14),
      hash: bytes(1, 32),
      // Half a number, and a hash that is read from beyond the signed text.
      nonce_len: 1,
      msg_len: Number(inputs['msg_len']) - 66,
      signature: bytes(1, 64),
    }
    // The name is passed as the message, so a failure tells which lie was accepted.
    for (const [name, lie] of Object.entries(lies))
      await expect(run({ ...inputs, [name]: lie }), name).rejects.toThrow(/Cannot satisfy|failed|overflow/i)
  })

  test('takes no signature over a text that only looks like a receipt', async () => {
    const { inputs } = receiptWitness(await signed())
    // Only the case of one letter changes. The length stays the same, so the offsets in `inputs`
    // still point at the right lines and the heading is the one thing wrong.
    const text = receiptSigningText(await signed()).replace('ZELVAR agent receipt', 'ZELVAR agent receipT')
    // The owner really signs the altered text, so the signature fits the public key in `inputs`.
    // The 65th byte is dropped, as in `receiptWitness`.
    const other = Buffer.from((await owner.signMessage({ message: text })).slice(2), 'hex')
    // `text.length` can stand for the byte count because this text is plain ASCII; the Cyrillic
    // prompt enters it only through the hash.
    const msg = [...Buffer.from(text), ...Array.from({ length: 512 - text.length }, () => 0)]
    await expect(run({ ...inputs, msg, signature: [...other.subarray(0, 64)] })).rejects.toThrow(/satisfy/)
  })
})

// The first two lose a field after signing, which is fine here: `whyNotProvable` looks at the
// fields and the text length and doesn't check the signature. The tool name of 400 letters takes
// the text past 512 bytes.
test.each<[string, Promise<AgentReceipt>]>([
  ['not signed yet', signed().then(({ signer: _, ...receipt }) => receipt)],
  ['predates the receipt chain', signed().then(({ nonce: _, ...receipt }) => receipt)],
  ['no decision yet', signed({ decision: { status: 'proposed' } })],
  ['outside the size', signed({ action: { tool: 'x'.repeat(400), args: {} } })],
])('a receipt can’t be proven: %s', async (reason, receipt) => {
  expect(whyNotProvable(await receipt)).toContain(reason)
})

test('a text with a second line of the same name is refused before the circuit', async () => {
  // The tool name is written into the text as it is, so its line break adds a "nonce: 7" line
  // beside the real "nonce: 1". `lineOffset` must not pick one of them.
  const tricked = await signed({ action: { tool: 'send\nnonce: 7', args: {} } })
  expect(() => receiptWitness(tricked)).toThrow('two "nonce" lines')
})

test('the circuit fits the reference string', () => {
  expect(gates).toBeLessThan(2 ** 18)
})

describe('a bundle', () => {
  let bundle: ReceiptProofBundle
  const steps: string[] = []

  // The one real proof of this circuit, over the last of three receipts.
  beforeAll(async () => {
    // Takes #7 out of #5 to #7. It is proven alone, which works because a run may begin anywhere,
    // and its `prev` is the true hash of #6.
    const [, , receipt] = await chainOf(3, 5)
    bundle = await proveReceipts(
      [receipt as AgentReceipt],
      { onProgress: ({ text }) => steps.push(text) },
      nodeCircuits,
    )
  })

  test('shows nothing of the receipt but its place, its signer and its decision', async () => {
    expect(steps.at(-1)).toBe('Receipt #7: proven.')
    // `toEqual` also fails on an additional field, so a claim that began to show more of the
    // receipt would be noticed.
    expect(bundle.proofs.map(({ claim }) => claim)).toEqual([
      {
        signer: owner.address.toLowerCase(),
        nonce: 7,
        status: 'approved',
        prev: expect.stringMatching(/^0x/),
        hash: expect.stringMatching(/^0x/),
      },
    ])
    // Goes through the text form first, so that what is verified is what a recipient would have
    // read.
    const read = decodeProofBundle(encodeProofBundle(bundle)) as ReceiptProofBundle
    await expect(verifyProofBundle(read, undefined, nodeCircuits)).resolves.toMatchObject({
      ok: true,
      verified: [true],
      check: { from: 7, to: 7, count: 1, counts: { approved: 1, declined: 0 } },
    })
  })

  test('a changed claim or proof fails, and the others are still checked', async () => {
    const [good] = bundle.proofs as [ReceiptProofBundle['proofs'][number]]
    // Both made-up claims keep the hash of #7, and each `prev` is that same hash, so the links
    // hold. They have to: with a broken run `verified` would be empty and no proof would be tried.
    const after = { ...good.claim, nonce: 8, prev: good.claim.hash }
    const last = { ...after, nonce: 9, prev: after.hash }
    // Listed as #9, #8, #7, but the results come by nonce: #7 is true, #8 carries the proof of #7
    // and fails, and #9 can't be decoded.
    const broken = [
      { claim: last, proof: 'no base64' },
      { claim: after, proof: good.proof },
      { claim: good.claim, proof: good.proof },
    ]
    await expect(
      verifyProofBundle({ ...bundle, proofs: broken }, undefined, nodeCircuits),
    ).resolves.toMatchObject({ ok: false, verified: [true, false, false] })
  })
})

describe('a run of claims', () => {
  // `hash(7)` is 0x, 63 zeros and a 7, so a claim's link can be worked out from its nonce alone.
  const hash = (nonce: number) => `0x${String(nonce).padStart(64, '0')}`
  const claim = (nonce: number, changes: object = {}) => ({
    claim: {
      signer: owner.address.toLowerCase(),
      nonce,
      status: 'approved' as const,
      prev: nonce === 1 ? null : hash(nonce - 1),
      hash: hash(nonce),
      ...changes,
    },
    proof: '',
  })

  test('may begin anywhere and come in any order', () => {
    const proofs = [claim(7, { status: 'declined' }), claim(5), claim(6, { status: 'policy' })]
    // The key hash is given in upper case, since the comparison ignores case.
    expect(checkBundleChain({ circuit, vkHash, proofs }, circuit, vkHash.toUpperCase())).toMatchObject({
      ok: true,
      from: 5,
      to: 7,
      count: 3,
      counts: { approved: 1, declined: 1, policy: 1, expired: 0 },
      head: hash(7),
    })
  })

  // A `prev` is refused only at nonce 1. The rows that begin at #2 have one too, and it is
  // accepted unchecked because its receipt isn't in the run.
  test.each([
    [[], 'holds no proofs'],
    [[claim(2), claim(4)], '#2 is followed by #4'],
    [[claim(2), claim(2)], '#2 appears twice'],
    [[claim(2), claim(3, { prev: hash(9) })], '#3 does not link to receipt #2'],
    [[claim(2), claim(3, { signer: stranger.address.toLowerCase() })], 'different account than receipt #2'],
    [[claim(1, { prev: hash(9) })], 'claims a predecessor'],
    [[claim(3, { status: 'proposed' })], '#3 has no decision'],
  ])('is broken (%#)', (proofs, reason) => {
    expect(checkBundleChain({ circuit, vkHash, proofs }, circuit, vkHash)).toEqual({
      ok: false,
      reason: expect.stringContaining(reason),
    })
  })

  test('is of one circuit and one key', () => {
    const proofs = [claim(1)]
    expect(checkBundleChain({ circuit: 'other', vkHash, proofs }, circuit, vkHash)).toMatchObject({
      ok: false,
    })
    expect(checkBundleChain({ circuit, vkHash: hash(1), proofs }, circuit, vkHash)).toMatchObject({
      ok: false,
    })
  })
})

// The second text is right in its other fields, the empty list included, and is refused for a
// `vkHash` of one byte instead of 32.
test.each([
  ['{', {}],
  ['{"v":1,"kind":"zelvar-receipt-proofs","circuit":"c","vkHash":"0x12","proofs":[]}', {}],
])('%s is no bundle', (text) => {
  expect(decodeProofBundle(text)).toBeNull()
})
