// A second look at every spend before it leaves the key ring: an interpreter for witness scripts, with the network's rules
// and, in "standard" mode, those of the nodes that relay. It refuses all operations that vault scripts don't use, so it
// can't accept what it doesn't understand.

import { secp256k1 } from '@noble/curves/secp256k1.js'
import { ripemd160 } from '@noble/hashes/legacy.js'
import { sha256 } from '@noble/hashes/sha2.js'

import { MAX_SCRIPT_OPS } from '#core/pq/bitcoin/layouts/PqsbLayout.ts'
import { type VaultTx, sighash } from '#core/pq/bitcoin/transaction/VaultTx.ts'
import { equalBytes } from '#lib/bytes/equalBytes.ts'
import { doubleSha256 } from '#lib/encoding/doubleSha256.ts'
import { hash160 } from '#lib/encoding/hash160.ts'

import { MAX_RELAYED_SCRIPT_BYTES } from './buildVaultScript.ts'
import { OP } from './opcodes.ts'
import { decodeScriptNumber, MAX_PUSH_BYTES, parseScript, type ScriptOp, scriptNumber } from './scriptCode.ts'
import { isStrictDer, signatureValues } from './strictDer.ts'

/**
 * "standard" adds limits to those of "consensus" and removes none. Its refusals begin with
 * "policy: ", except for a number that isn't minimal, which is reported as "script-number: ".
 */
export type VerifyMode = 'consensus' | 'standard'

/**
 * A failed run also reports `sigChecks`, counted up to the point of failure.
 */
export type VerifyResult = { sigChecks: number } & ({ ok: true } | { ok: false; error: string })

/**
 * The value isn't compared with anything. It goes into the signature hash, so a wrong one shows up
 * as signatures that don't verify.
 */
export interface Prevout {
  value: bigint
  script: Uint8Array
}

const MAX_SCRIPT_BYTES = 10_000
const MAX_STACK_ITEMS = 1000
const MAX_RELAYED_ITEMS = 100
const MAX_RELAYED_ITEM_BYTES = 80

/** The names of errors are those that nodes report. */
class ScriptFailure extends Error {}

/**
 * The return type `never` lets a call stand inside an expression, as in `pop() ?? fail(…)`, and
 * narrows types after a check.
 */
function fail(error: string): never {
  throw new ScriptFailure(error)
}

export function verifyP2wshInput(
  tx: VaultTx,
  inputIndex: number,
  prevout: Prevout,
  mode: VerifyMode = 'consensus',
): VerifyResult {
  const run = new ScriptRun(tx, inputIndex, prevout.value, mode)
  try {
    run.verify(prevout.script)
    return { ok: true, sigChecks: run.sigChecks }
  } catch (error) {
    if (error instanceof ScriptFailure) return { ok: false, error: error.message, sigChecks: run.sigChecks }
    // Only a `ScriptFailure` is a verdict on the spend. Anything else is an error of the program
    // and must not pass for a refusal.
    throw error
  }
}

/**
 * The state of one run over one input. Opening a script resets neither the operation count nor the
 * start of the signed code, so each verification needs a new instance.
 */
class ScriptRun {
  readonly #tx: VaultTx
  readonly #inputIndex: number
  readonly #value: bigint
  readonly #isStandard: boolean
  #script = new Uint8Array()
  #stack: Uint8Array[] = []
  #ops = 0
  /** Signatures cover the script from here on. */
  #codeStart = 0
  sigChecks = 0

  constructor(tx: VaultTx, inputIndex: number, value: bigint, mode: VerifyMode) {
    this.#tx = tx
    this.#inputIndex = inputIndex
    this.#value = value
    this.#isStandard = mode === 'standard'
  }

  verify(prevoutScript: Uint8Array): void {
    this.#open(prevoutScript)
    // The whole script is parsed before the first step, so a truncated push at its end fails the
    // spend even if an earlier operation would have failed too.
    for (const op of this.#parsed()) {
      this.#step(op)
      // Checked after each operation, so the stack may stand above the limit for a moment, by up
      // to three items after a `DUP3`.
      if (this.#stack.length > MAX_STACK_ITEMS) fail('stack-size')
    }
    if (this.#stack.length !== 1) fail('cleanstack')
    if (!isTrue(this.#pop())) fail('eval-false')
  }

  #open(prevoutScript: Uint8Array): void {
    const input = this.#tx.inputs[this.#inputIndex]
    if (!input) fail('no such input')
    // Version 0 and a push of 32 bytes, followed by the hash: 34 bytes in all.
    if (prevoutScript.length !== 34 || prevoutScript[0] !== 0 || prevoutScript[1] !== 32)
      fail('not a P2WSH output')
    if (input.scriptSig.length > 0) fail('witness-malleated: scriptSig must be empty')
    const script = input.witness.at(-1)
    if (!script) fail('witness-program-witness-empty')
    if (!equalBytes(sha256(script), prevoutScript.subarray(2))) fail('witness-program-mismatch')
    // The script is not on the stack and has its own limits, so the limit for items, which is far
    // smaller, doesn't apply to it.
    const items = input.witness.slice(0, -1)
    if (items.some(({ length }) => length > MAX_PUSH_BYTES)) fail('push-size')
    if (this.#isStandard) {
      if (script.length > MAX_RELAYED_SCRIPT_BYTES) fail('policy: witness script above 3,600 bytes')
      if (items.length > MAX_RELAYED_ITEMS) fail('policy: more than 100 witness stack items')
      if (items.some(({ length }) => length > MAX_RELAYED_ITEM_BYTES))
        fail('policy: witness stack item above 80 bytes')
    }
    if (script.length > MAX_SCRIPT_BYTES) fail('script-size')
    // Script and items are copied, so nothing that a run does can reach the caller's witness.
    this.#script = new Uint8Array(script)
    this.#stack = items.map((item) => item.slice())
  }

  #parsed(): ScriptOp[] {
    try {
      return parseScript(this.#script)
    } catch {
      return fail('bad-opcode: truncated push')
    }
  }

  #step({ op, data, end }: ScriptOp): void {
    if (data && data.length > MAX_PUSH_BYTES) fail('push-size')
    // Pushes and small numbers are free, everything above `N16` counts. The count goes up before
    // the operation is looked at, so `CODESEPARATOR` counts as well.
    if (op > OP.N16 && ++this.#ops > MAX_SCRIPT_OPS) fail('op-count')
    // An empty push comes here too, since an empty array is truthy.
    if (data) {
      if (this.#isStandard && !isMinimalPush(op, data)) fail('policy: minimaldata')
      this.#stack.push(data)
    } else if (op >= OP.N1 && op <= OP.N16) {
      this.#pushNumber(op - OP.N1 + 1)
    } else if (op === OP.CODESEPARATOR) {
      // Takes effect only when it is reached, and a later separator replaces an earlier one.
      this.#codeStart = end
    } else {
      this.#operate(op)
    }
  }

  #operate(op: number): void {
    const stack = this.#stack
    switch (op) {
      case OP.NOP:
        return
      case OP.DROP2:
        this.#pop()
        this.#pop()
        return
      case OP.DROP:
        this.#pop()
        return
      case OP.DUP:
      case OP.DUP2:
      case OP.DUP3: {
        // The opcodes of `DUP2` and `DUP3` are neighbours, so the difference gives 2 or 3. The
        // check below is needed because `slice` would silently return fewer items from a short
        // stack.
        const count = op === OP.DUP ? 1 : op - OP.DUP2 + 2
        if (stack.length < count) fail('invalid-stack-operation')
        stack.push(...stack.slice(-count))
        return
      }
      case OP.OVER:
        stack.push(this.#below(1))
        return
      case OP.SWAP: {
        const [top, second] = [this.#pop(), this.#pop()]
        stack.push(top, second)
        return
      }
      case OP.PICK:
      case OP.ROLL: {
        // The depth counts from the item below the number, which is already gone. With a, b, c and
        // the number 2, `PICK` leaves a, b, c, a, while `ROLL` removes index 3 - 1 - 2 = 0 and
        // leaves b, c, a.
        const depth = this.#popNumber()
        const item = this.#below(depth)
        if (op === OP.ROLL) stack.splice(stack.length - 1 - depth, 1)
        stack.push(item)
        return
      }
      case OP.SIZE:
        this.#pushNumber(this.#below(0).length)
        return
      case OP.EQUAL:
        this.#pushBoolean(equalBytes(this.#pop(), this.#pop()))
        return
      case OP.EQUALVERIFY:
        if (!equalBytes(this.#pop(), this.#pop())) fail('equalverify')
        return
      case OP.VERIFY:
        if (!isTrue(this.#pop())) fail('verify')
        return
      case OP.ABS:
        this.#pushNumber(Math.abs(this.#popNumber()))
        return
      case OP.ADD:
      case OP.SUB:
      case OP.MIN: {
        // The upper item is the right operand: 5, then 3, then `SUB` gives 2.
        const b = this.#popNumber()
        const a = this.#popNumber()
        this.#pushNumber(op === OP.ADD ? a + b : op === OP.SUB ? a - b : Math.min(a, b))
        return
      }
      case OP.RIPEMD160:
        stack.push(ripemd160(this.#pop()))
        return
      case OP.SHA256:
        stack.push(sha256(this.#pop()))
        return
      case OP.HASH160:
        stack.push(hash160(this.#pop()))
        return
      case OP.HASH256:
        stack.push(doubleSha256(this.#pop()))
        return
      case OP.CHECKSIG:
        this.#pushBoolean(this.#checkSignature())
        return
      case OP.CHECKSIGVERIFY:
        if (!this.#checkSignature()) fail('checksigverify')
        return
      default:
        fail(`unsupported opcode 0x${op.toString(16)}: this verifier refuses scripts it does not fully model`)
    }
  }

  /**
   * An empty signature is the permitted way to fail a check and gives false. One that isn't empty
   * must be well encoded, or the whole script fails rather than just this check.
   */
  #checkSignature(): boolean {
    const publicKey = this.#pop()
    const signature = this.#pop()
    const hashType = signature.at(-1)
    if (hashType !== undefined) {
      if (!isStrictDer(signature)) fail('sig-der')
      if (this.#isStandard) {
        if (signatureValues(signature).s > HALF_ORDER) fail('policy: sig-high-s')
        // Leaves out the flag 0x80, which may go with each of the three types: 0x81 counts as 1,
        // while 0x04 stays 4 and is refused.
        const base = hashType & 0x7f
        if (base < 1 || base > 3) fail('policy: sig-hashtype')
      }
    }
    if (this.#isStandard && !isCompressedKey(publicKey)) fail('policy: witness-pubkeytype')
    // Stands behind the check of the key, because in standard mode a key must have the right form
    // even if there is no signature to go with it.
    if (hashType === undefined) return false
    this.sigChecks += 1
    const code = this.#script.subarray(this.#codeStart)
    const hash = sighash(this.#tx, this.#inputIndex, code, this.#value, hashType)
    const isValid = verifies(signature, hash, publicKey)
    // With this rule, only an empty signature can make a check return false in standard mode.
    if (!isValid && this.#isStandard) fail('policy: nullfail')
    return isValid
  }

  #pop(): Uint8Array {
    return this.#stack.pop() ?? fail('invalid-stack-operation')
  }

  #below(depth: number): Uint8Array {
    // Depth 0 is the top. Without the test for a negative depth, -1 would become `at(0)` and read
    // the bottom of the stack.
    return (depth >= 0 && this.#stack.at(-1 - depth)) || fail('invalid-stack-operation')
  }

  #popNumber(): number {
    const item = this.#pop()
    try {
      // Numbers that are longer than needed are refused in standard mode only.
      return decodeScriptNumber(item, this.#isStandard)
    } catch (error) {
      return fail(`script-number: ${(error as Error).message}`)
    }
  }

  #pushNumber(value: number): void {
    this.#stack.push(scriptNumber(value))
  }

  #pushBoolean(value: boolean): void {
    this.#pushNumber(value ? 1 : 0)
  }
}

/**
 * The class above uses these constants only while a method runs, and by then the module has been
 * evaluated.
 */
const { ORDER } = secp256k1.Point.Fn
const HALF_ORDER = ORDER / 2n

/** The network accepts a high s. Our own signatures never have one. */
function verifies(signature: Uint8Array, hash: Uint8Array, publicKey: Uint8Array): boolean {
  const { r, s } = signatureValues(signature)
  // Must come before the change of s below, which is only meant for values from 1 to ORDER - 1.
  if (r <= 0n || r >= ORDER || s <= 0n || s >= ORDER) return false
  try {
    // The library refuses a high s by default. Its counterpart is valid for the same hash and key,
    // so ORDER - 5 is checked as 5.
    const low = new secp256k1.Signature(r, s > HALF_ORDER ? ORDER - s : s)
    // The hash is already the final digest, and without `prehash: false` the library would hash it
    // again. A key that it can't read makes it throw, which counts as a failed check.
    return secp256k1.verify(low.toBytes(), hash, publicKey, { prehash: false })
  } catch {
    return false
  }
}

function isTrue(item: Uint8Array): boolean {
  // Zero may have a sign.
  return item.some((byte, at) => byte !== 0 && !(byte === 0x80 && at === item.length - 1))
}

function isCompressedKey(key: Uint8Array): boolean {
  return key.length === 33 && (key[0] === 2 || key[0] === 3)
}

/**
 * Bytes 1 to 16 and 0x81 have opcodes of their own, so no push of them is minimal. Otherwise the
 * shortest form is required: up to 75 bytes the opcode is the length itself, from 76 to 255 it is
 * `PUSHDATA1`, and beyond that `PUSHDATA2`. So `4c0111` fails, because the single byte 0x11 needs
 * opcode 1.
 */
function isMinimalPush(op: number, data: Uint8Array): boolean {
  const [only = 0] = data
  if (data.length === 1 && ((only >= 1 && only <= 16) || only === 0x81)) return false
  if (data.length < OP.PUSHDATA1) return op === data.length
  return op === (data.length <= 0xff ? OP.PUSHDATA1 : OP.PUSHDATA2)
}
