/*
 * Checks the P2WSH verifier from three sides. Signed spends of four layouts must pass, randomly
 * changed ones must get the same verdict as from a second interpreter, and small scripts written
 * as hex must end in an exact result. The first two share `spendOf`, which ties a spend to both
 * judges, while the last wraps each script in a tiny transaction whose output commits to it. Most
 * cases look at both modes, because "standard" refuses spends that "consensus" lets through.
 */
import { sha256 } from '@noble/hashes/sha2.js'
import { describe, expect, test } from 'vitest'

import { payToWitness } from '#core/chains/utxo/outputScript.ts'
import { ORDER } from '#core/pq/bitcoin/keys/curve.ts'
import { PQSB_LAYOUTS } from '#core/pq/bitcoin/layouts/layouts.ts'
import type { PqsbLayout } from '#core/pq/bitcoin/layouts/PqsbLayout.ts'
import { signedSpend, SPENT_VALUE } from '#core/pq/bitcoin/testing/signedSpend.ts'
import { derSignature } from '#core/pq/bitcoin/transaction/derSignature.ts'
import { serializeTx, txidOf, type VaultTx } from '#core/pq/bitcoin/transaction/VaultTx.ts'
import { concatBytes } from '#lib/bytes/concatBytes.ts'
import { bytesToHex, hexToBytes } from '#lib/encoding/hex.ts'
import { randomOf } from '#lib/randomOf.ts'
import { interpretScript } from '#world/coins/utxo/interpretScript.ts'

import { signatureValues } from './strictDer.ts'
import { type VerifyMode, verifyP2wshInput } from './verifyP2wshInput.ts'

const { testTg113, test79, test110, test88 } = PQSB_LAYOUTS
const modes: VerifyMode[] = ['consensus', 'standard']

/**
 * Gives every input the same witness and leaves the given transaction as it was, so one signed
 * spend can serve many changed copies.
 */
const withWitness = (tx: VaultTx, witness: Uint8Array[]): VaultTx => ({
  ...tx,
  inputs: tx.inputs.map((input) => ({ ...input, witness })),
})

/**
 * Signs once and returns two judges of the same output. One takes the transaction as an object,
 * the other its serialized hex, so a fault in serializing would also show up as a disagreement.
 */
function spendOf(layout: PqsbLayout) {
  const { tx, lock, solution } = signedSpend(layout)
  const spent = { script: bytesToHex(lock.scriptPubKey), value: SPENT_VALUE }
  return {
    tx,
    solution,
    verdict: (spend: VaultTx, mode: VerifyMode) =>
      verifyP2wshInput(spend, 0, { value: SPENT_VALUE, script: lock.scriptPubKey }, mode),
    secondOpinion: (spend: VaultTx, mode: VerifyMode) =>
      interpretScript(bytesToHex(serializeTx(spend)), 0, spent, mode),
  }
}

test.each([testTg113, test79, test110, test88])(
  'a spend of $id is accepted, here and by another interpreter',
  (layout) => {
    const { tx, solution, verdict, secondOpinion } = spendOf(layout)
    expect(solution.arrangements).toBeLessThanOrEqual(layout.maxArrangements)
    for (const mode of modes) {
      // The count is exact: four checks for each entry of `lengths` and one more, so a layout with
      // 5 entries would need 21. A check that gets an empty signature isn't counted.
      expect(verdict(tx, mode)).toEqual({ ok: true, sigChecks: 4 * layout.lengths.length + 1 })
      expect(secondOpinion(tx, mode)).toBe(true)
    }
  },
)

test.each([testTg113, test79])('both judge changed spends of $id alike', (layout) => {
  const { tx, verdict, secondOpinion } = spendOf(layout)
  const random = randomOf(layout.commitments)
  const upTo = (end: number) => Math.floor(random() * end)
  const verdicts = new Set<boolean>()
  for (let round = 0; round < 21; round++) {
    const witness: Uint8Array[] = (tx.inputs[0]?.witness ?? []).map((item) => item.slice())
    // The last item is the witness script. It is left out of the draw, since a changed script
    // would only fail the comparison with the output's hash and never run.
    const at = upTo(witness.length - 1)
    const item = witness[at] as Uint8Array
    const changes = [
      () => (item[upTo(item.length)] = upTo(256)),
      () => witness.splice(at, 1),
      () => witness.splice(at, 0, Uint8Array.of(1)),
      () => witness.splice(at, 1, new Uint8Array()),
      () => witness.splice(at, 1, witness[upTo(witness.length - 1)] as Uint8Array),
      // The same number, but longer than it has to be.
      () => witness.splice(-2, 1, concatBytes(witness.at(-2) ?? new Uint8Array(), new Uint8Array(1))),
      () => witness.splice(at, 1, withHighS(item)),
    ]
    // Seven changes over 21 rounds: each gets three turns, at positions drawn anew. They are
    // functions so that only the chosen one touches the witness.
    changes[round % changes.length]?.()
    const changed = withWitness(tx, witness)
    for (const mode of modes) {
      const { ok } = verdict(changed, mode)
      // The round and the mode stand in the comparison only so that a failure shows which change
      // caused it.
      expect([round, mode, ok]).toEqual([round, mode, secondOpinion(changed, mode)])
      verdicts.add(ok)
    }
  }
  // Agreement would mean little if every spend were refused, or none: both verdicts have to occur.
  expect(verdicts.size).toBe(2)
})

/**
 * If (r, s) fits a hash and a key, so does (r, ORDER - s). A low s thus becomes a high one that
 * consensus accepts and the relay rules refuse. Items that don't begin like a DER signature come
 * back unchanged.
 */
function withHighS(signature: Uint8Array): Uint8Array {
  if (signature[0] !== 0x30) return signature
  const { r, s } = signatureValues(signature)
  return derSignature(r, ORDER - s)
}

describe('the rules, by the names that nodes give them', () => {
  /** A spend of a small script with a witness that is written as hex. */
  function verdict(script: string, items: string[], mode: VerifyMode = 'consensus'): string {
    // The output commits to the SHA-256 of the script, so the opening checks of hash and scriptSig
    // pass and the result depends on the script and its items. The last of `items` is the top of
    // the stack.
    const code = hexToBytes(script)
    const input = { txid: 'ab'.repeat(32), vout: 0, sequence: 0, scriptSig: new Uint8Array() }
    const witness = [...items.map(hexToBytes), code]
    const tx = { version: 2, inputs: [{ ...input, witness }], outputs: [], lockTime: 0 }
    const result = verifyP2wshInput(tx, 0, { value: 1n, script: payToWitness(0, sha256(code)) }, mode)
    return result.ok ? 'ok' : result.error
  }
  const ONE = '51'
  const policy = 'policy: '

  // Each row holds a name, the script, the items below it and the expected result. For example,
  // `5279` pushes 2 and then picks at depth 2, but only one item is left by then. In `ac` with 01
  // and 02, the signature is 01 and the key 02.
  test.each([
    [
      'OP_IF',
      '6368',
      ['01'],
      'unsupported opcode 0x63: this verifier refuses scripts it does not fully model',
    ],
    ['two items left', '5151', [], 'cleanstack'],
    ['an empty item', '00', [], 'eval-false'],
    ['a negative zero', '61', ['80'], 'eval-false'],
    ['a longer one', '61', ['0080'], 'eval-false'],
    ['any other item', '61', ['8000'], 'ok'],
    ['a push without its data', '4c', [], 'bad-opcode: truncated push'],
    ['nothing to drop', '75', [], 'invalid-stack-operation'],
    ['a pick from below the stack', '5279', ['01'], 'invalid-stack-operation'],
    ['two that differ', '88', ['01', '02'], 'equalverify'],
    ['a false check', '6951', [''], 'verify'],
    ['too many operations', `${'61'.repeat(202)}51`, [], 'op-count'],
    ['too many items', '51'.repeat(1001), [], 'stack-size'],
    ['a number of five bytes', '90', ['0102030405'], 'script-number: script number overflow'],
    ['a signature that is none', 'ac', ['01', '02'], 'sig-der'],
    ['an item beyond the limit', '75', ['00'.repeat(521)], 'push-size'],
  ])('%s', (_, script, items, said) => {
    expect(verdict(script, items)).toBe(said)
  })

  // The shortest strict DER there is, with r = 1 and s = 1, still lacking the last value byte and
  // the hash type. Adding `0104` completes s and sets hash type 4, while `0181` sets 0x81.
  const shortSignature = '30060201010201'
  test.each([
    ['an item of 81 bytes', `75${ONE}`, ['00'.repeat(81)], 'policy: witness stack item above 80 bytes'],
    ['a number as a push', '0101', [], 'policy: minimaldata'],
    ['a long push of little', '4c0111', [], 'policy: minimaldata'],
    ['a number longer than needed', '79', ['01', '00'], 'script-number: non-minimal script number'],
    [
      'more than 100 items',
      '6d'.repeat(50) + ONE,
      Array.from({ length: 101 }, () => '01'),
      'policy: more than 100 witness stack items',
    ],
    ['a key that is not compressed', `ac75${ONE}`, ['', '04'], 'policy: witness-pubkeytype'],
    ['an unknown hash type', `ac75${ONE}`, [`${shortSignature}0104`, '02'], 'policy: sig-hashtype'],
    [
      'a signature that fails',
      `ac75${ONE}`,
      [`${shortSignature}0181`, `02${'00'.repeat(32)}`],
      'policy: nullfail',
    ],
  ])('%s is only refused on the way', (_, script, items, said) => {
    expect(verdict(script, items, 'standard')).toBe(said)
    // Only the absence of a policy error is asked for, not "ok". The pick with the number `00`,
    // for one, reads depth 0 in consensus mode, copies the item and then fails with "cleanstack",
    // because two are left.
    expect(verdict(script, items)).not.toContain(policy)
  })

  // Each call breaks one condition that is checked before the script runs, and expects the error
  // of just that condition.
  test('what is no witness spend of that output', () => {
    const { tx, lock } = signedSpend(testTg113)
    const run = (spend: VaultTx, script = lock.scriptPubKey, at = 0) => {
      const result = verifyP2wshInput(spend, at, { value: SPENT_VALUE, script })
      return result.ok ? 'ok' : result.error
    }
    expect(run(tx, lock.scriptPubKey, 1)).toBe('no such input')
    expect(run(tx, lock.scriptPubKey.subarray(1))).toBe('not a P2WSH output')
    expect(run(withWitness(tx, []))).toBe('witness-program-witness-empty')
    // Byte 5 lies within the hash, which begins at index 2, so the output keeps its form and only
    // the comparison fails.
    expect(run(tx, lock.scriptPubKey.with(5, 0))).toBe('witness-program-mismatch')
    const scriptSig = Uint8Array.of(0)
    const malleated = { ...tx, inputs: tx.inputs.map((input) => ({ ...input, scriptSig })) }
    expect(run(malleated)).toBe('witness-malleated: scriptSig must be empty')
    // The transaction id doesn't cover witnesses, so removing them must not change it.
    expect(txidOf(withWitness(tx, []))).toBe(txidOf(tx))
  })
})
