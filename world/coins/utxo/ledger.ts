import { randomBytes } from 'node:crypto'

import { Transaction } from 'bitcoinjs-lib'

import type { Clock } from '#world/clock.ts'
import type { Coin } from './coin.ts'
import { decode, type Decoded, type Output } from './decode.ts'

/** A transaction that a node knows. */
export interface Known {
  txid: string
  hex: string
  size: number
  inputs: readonly (Output & { txid: string; vout: number })[]
  outputs: readonly Output[]
  atMs: number
  /** Nothing while it waits for a block. */
  height?: number
}

/** One output that nobody has spent. */
export interface Unspent extends Output {
  txid: string
  vout: number
  height?: number
}

export interface UtxoLedger {
  coin: Coin
  now: () => number
  height: () => number
  /** The newest first. */
  known: readonly Known[]
  unspent: (script: string) => readonly Unspent[]
  /** Transactions that paid a script or spent from it, newest first. */
  of: (script: string) => readonly Known[]
  pay: (script: string, value: bigint) => string
  /** Takes a signed transaction; a refusal is thrown with the node's code and words. Nothing for what can't be judged here. */
  send: (hex: string) => string | undefined
  mining: (on: boolean) => void
  mine: (blocks: number) => void
}

/** Why a node passes a transaction on to nobody. */
export class Rejected extends Error {
  override name = 'Rejected'
  readonly code: number
  constructor(code: number, message: string) {
    super(message)
    this.code = code
  }
}

/** An output that anybody may spend, to raise the fee of the transaction that has it. */
const ANCHOR = '51024e73'

export function createUtxoLedger(clock: Clock, coin: Coin): UtxoLedger {
  const known: Known[] = []
  const spent = new Set<string>()
  const started = clock.now()
  let paused = false
  let mined = 0

  const height = () =>
    coin.firstBlock + Math.floor((clock.now() - started) / coin.blockMs) + mined + known.length
  const add = ({ txid, hex, size, outputs }: Decoded, inputs: Known['inputs']) => {
    for (const one of inputs) spent.add(`${one.txid}:${one.vout}`)
    const one: Known = { txid, hex, size, inputs, outputs, atMs: clock.now() }
    known.unshift(paused ? one : { ...one, height: height() + 1 })
    return txid
  }
  const mineWaiting = () => {
    for (const [place, one] of known.entries())
      if (one.height === undefined) known[place] = { ...one, height: height() + 1 }
  }

  const check = (sent: Decoded, inputs: Known['inputs']): boolean => {
    const { txid, outputs, size, expiry = 0 } = sent
    if (known.some((one) => one.txid === txid && one.height !== undefined))
      throw new Rejected(-27, 'Transaction already in block chain')
    if (inputs.length < sent.spends.length || inputs.some((one) => spent.has(`${one.txid}:${one.vout}`)))
      throw new Rejected(-25, 'bad-txns-inputs-missingorspent')
    if (expiry > 0 && expiry <= height()) throw new Rejected(-26, 'tx-expiring-soon')
    const total = (list: readonly Output[]) => list.reduce((sum, { value }) => sum + value, 0n)
    const fee = total(inputs) - total(outputs)
    if (fee < 0n) throw new Rejected(-26, 'bad-txns-in-belowout')
    if (fee < BigInt(size)) throw new Rejected(-26, `min relay fee not met, ${fee} < ${size}`)
    const actions = Math.max(2, inputs.length, outputs.length)
    if (coin.id === 'zcash' && fee < 5_000n * BigInt(actions))
      throw new Rejected(-26, 'tx unpaid action limit exceeded: 1 action(s) exceeds limit of 0')
    if (
      outputs.some(
        ({ value, script }) => value < (script === ANCHOR ? 240n : coin.dust) && !script.startsWith('6a'),
      )
    )
      throw new Rejected(-26, 'dust')
    const verdicts = inputs.map((_, place) => sent.isSigned(place, inputs))
    if (verdicts.includes(false))
      throw new Rejected(
        -26,
        'mandatory-script-verify-flag-failed (Signature must be zero for failed CHECK(MULTI)SIG operation)',
      )
    return !verdicts.includes(undefined)
  }

  return {
    coin,
    now: clock.now,
    height,
    known,
    unspent: (script) =>
      known.flatMap(({ txid, outputs, height: at }) =>
        outputs.flatMap((one, vout) =>
          one.script === script && !spent.has(`${txid}:${vout}`)
            ? { ...one, txid, vout, ...(at === undefined ? {} : { height: at }) }
            : [],
        ),
      ),
    of: (script) =>
      known.filter(({ inputs, outputs }) => [...inputs, ...outputs].some((one) => one.script === script)),
    pay: (script, value) => {
      const paying = new Transaction()
      paying.addInput(randomBytes(32), 0)
      paying.addOutput(new Uint8Array(Buffer.from(script, 'hex')), value)
      const size = paying.virtualSize()
      const made = { txid: paying.getId(), hex: paying.toHex(), size, outputs: [{ script, value }] }
      return add({ ...made, spends: [], isSigned: () => true }, [])
    },
    send: (hex) => {
      let sent: Decoded
      try {
        sent = decode(coin, hex)
      } catch {
        throw new Rejected(-22, 'TX decode failed. Make sure the tx has at least one input.')
      }
      // A node passes on again what already waits.
      if (known.some((one) => one.txid === sent.txid && one.height === undefined)) return sent.txid
      const inputs = sent.spends.flatMap(({ txid, vout }) => {
        const output = known.find((one) => one.txid === txid)?.outputs[vout]
        return output ? { ...output, txid, vout } : []
      })
      return check(sent, inputs) ? add(sent, inputs) : undefined
    },
    mining: (on) => {
      paused = !on
      if (on) mineWaiting()
    },
    mine: (blocks) => {
      mineWaiting()
      mined += blocks
    },
  }
}
