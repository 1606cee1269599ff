import type { ChainDescriptor } from '#core/chains/chains.ts'
import { askBadly } from '#chains/testing/seededRuns.ts'
import { bytesToBase58 } from '#lib/encoding/base58.ts'
import { base64ToBytes } from '#lib/encoding/base64.ts'
import { bytesToUtf8, utf8ToBytes } from '#lib/encoding/utf8.ts'
import type { Random } from '#lib/randomOf.ts'

// Solana in memory at its worst, as its random numbers say: nodes that are behind or stuck, transactions that wait or get
// lost, refusals that only a request's repetition hears, wrong expiry heights. Its messages are JSON, and nobody checks a
// signature.

interface Message {
  network: string
  to: string
  /** No block above this one takes it. */
  lastHeight: number
}

interface Payment extends Message {
  landsAt: number
  fails: boolean
}

const LIFETIME = 150
const CONFIRMED_AFTER_MS = 800
/** Some slots have no block. */
const SKIPPED = 5000

class Refusal extends Error {
  readonly code = -32002
}

export class FakeSolana {
  readonly chain: ChainDescriptor
  readonly #random: Random
  readonly #machines: readonly number[]
  /** Longer than 400 where slots are skipped: a blockhash then outlives its minute. */
  readonly #blockMs: number
  readonly #payments = new Map<string, Payment>()

  constructor(random: Random, name: string) {
    this.#random = random
    this.#blockMs = 400 + random() * 200
    this.#machines = [0, 1, 2].map(() => random() ** 6 * 90_000)
    this.chain = {
      id: 'solana',
      kind: 'solana',
      name: 'Solana',
      gasToken: { symbol: 'SOL', decimals: 9 },
      rpcs: [`https://${name}/one`, `https://${name}/two`],
      explorer: '',
      defaultEnabled: true,
    }
  }

  /** What a wallet signs to pay somebody. */
  async build(
    to: string,
  ): Promise<{ messageBytes: Uint8Array; blockhash: string; lastValidBlockHeight: number }> {
    const lastHeight = this.#heightAt(this.#seen()) + LIFETIME
    const message: Message = { network: this.chain.rpcs[0] ?? '', to, lastHeight }
    const lastValidBlockHeight = this.#random() < 0.15 ? 0 : lastHeight
    return {
      messageBytes: utf8ToBytes(JSON.stringify(message)),
      blockhash: String(lastHeight),
      lastValidBlockHeight,
    }
  }

  /** How often somebody was paid, once everything that still waits has had its time. */
  paid(to: string): number {
    return [...this.#payments.values()].filter((one) => one.to === to && !one.fails && one.landsAt < Infinity)
      .length
  }

  async answer(body: string): Promise<Response> {
    const { method, params } = JSON.parse(body) as { method: string; params: unknown[] }
    try {
      const trouble = method === 'sendTransaction' ? 4 : 1
      const result = await askBadly(this.#random, { timeoutMs: 12_000, trouble }, () =>
        this.#answer(method, params),
      )
      return Response.json({ result })
    } catch (error) {
      if (!(error instanceof Error && 'code' in error) || error instanceof DOMException) throw error
      return Response.json({ error: { code: error.code, message: error.message } })
    }
  }

  /** The moment up to which the machine that happens to answer knows everything. */
  #seen(): number {
    return Date.now() - (this.#machines[Math.floor(this.#random() * 3)] ?? 0)
  }

  #heightAt(time: number): number {
    return Math.floor(time / this.#blockMs)
  }

  #answer(method: string, params: unknown[]): unknown {
    const seen = this.#seen()
    const slot = this.#heightAt(seen) + SKIPPED
    switch (method) {
      case 'simulateTransaction':
        return { value: { err: null, logs: [] } }
      case 'sendTransaction':
        return this.#take(String(params[0]), seen)
      case 'getEpochInfo':
        return { absoluteSlot: slot - 32, blockHeight: this.#heightAt(seen) - 32 }
      case 'isBlockhashValid': {
        const blocksLeft = Number(params[0]) - (this.#heightAt(seen) - 32)
        return { context: { slot: slot - 32 }, value: blocksLeft >= 0 && blocksLeft <= LIFETIME }
      }
      case 'getSignatureStatuses': {
        const [[signature = ''], options] = params as [string[], { searchTransactionHistory?: boolean }?]
        const found = this.#payments.get(signature)
        // Without being asked for more, nodes remember the latest blocks only.
        const since = options?.searchTransactionHistory ? 0 : seen - LIFETIME * this.#blockMs
        if (!found || found.landsAt > seen || found.landsAt < since)
          return { context: { slot }, value: [null] }
        const confirmationStatus = seen - found.landsAt < CONFIRMED_AFTER_MS ? 'processed' : 'confirmed'
        const err = found.fails ? { InstructionError: [0, { Custom: 1 }] } : null
        return { context: { slot }, value: [{ err, confirmationStatus }] }
      }
      default:
        throw Object.assign(new Error(`no ${method}`), { code: -32601 })
    }
  }

  #take(wire: string, seen: number): string {
    const bytes = base64ToBytes(wire)
    const signature = bytesToBase58(bytes.subarray(1, 65))
    const message = JSON.parse(bytesToUtf8(bytes.subarray(65))) as Message
    const known = this.#payments.get(signature)
    const refuse = (why: string) => {
      throw new Refusal(`Transaction simulation failed: ${why}`)
    }
    if (known && known.landsAt <= seen) refuse('This transaction has already been processed')
    const height = this.#heightAt(seen)
    if (height > message.lastHeight || height < message.lastHeight - LIFETIME) refuse('Blockhash not found')
    if (this.#random() < 0.02) refuse('Error processing Instruction 0: custom program error: 0x1')
    const landsAt = this.#landsAt(message)
    if (!known) this.#payments.set(signature, { ...message, landsAt, fails: this.#random() < 0.05 })
    else if (known.landsAt > Date.now()) known.landsAt = Math.min(known.landsAt, landsAt)
    return signature
  }

  #landsAt({ lastHeight }: Message): number {
    const luck = this.#random()
    const wait = luck < 0.15 ? this.#random() * 95_000 : this.#random() * 1500
    const at = Date.now() + wait
    return luck > 0.9 || this.#heightAt(at) > lastHeight ? Infinity : at
  }
}
