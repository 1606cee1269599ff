import {
  type Hex,
  type TransactionSerializableEIP1559,
  createClient,
  custom,
  fallback,
  keccak256,
  parseTransaction,
  serializeTransaction,
  toHex,
  zeroHash,
} from 'viem'

import type { ChainDescriptor } from '#core/chains/chains.ts'
import { askBadly } from '#chains/testing/seededRuns.ts'
import type { Random } from '#lib/randomOf.ts'

import { type EvmClient, evmClientCache, evmClientKey } from '#chains/evm/evmClient.ts'
import type { AccountPayer } from '#chains/evm/evmSigner.ts'

// A network in memory at its worst, as its random numbers say: machines at different blocks behind one address, broken
// connections, repeated requests, forgotten transactions, a second device, malformed receipts, and refused transactions that
// are published later.

/** The fake network knows its one sender and checks no signature. */
export const unsignedKeyring: AccountPayer['keyring'] = {
  signEvmTransaction: async (_, transaction) =>
    serializeTransaction(transaction as TransactionSerializableEIP1559, {
      r: toHex(1, { size: 32 }),
      s: toHex(1, { size: 32 }),
      yParity: 0,
    }),
}

interface Payment {
  hash: Hex
  to: string
  value: bigint
  nonce: number
  maxFee: bigint
  /** When a block takes it, or when the network forgets it. */
  minedAt: number
  forgottenAt: number
  reverts: boolean
}

type Unmined = Pick<Payment, 'hash' | 'to' | 'value' | 'nonce' | 'maxFee'>

class Refusal extends Error {
  readonly code = -32000
}

const FEE = 1_000_000_000n
const GAS = 21_000n

export class FakeNetwork {
  readonly #random: Random
  readonly #machines: readonly { lagMs: number; showsWaiting: boolean }[]
  readonly #start = 10n ** 18n
  readonly #blockMs: number
  #waiting: Payment[] = []
  #mined: (Payment & { at: number })[] = []
  /** Refused, and published at `at` all the same. */
  #withheld: (Unmined & { at: number })[] = []
  readonly #lied = new Set<string>()
  /** Until then every endpoint refuses what one of them has refused. */
  readonly #refusedUntil = new Map<string, number>()
  #fair = false

  constructor(random: Random) {
    this.#random = random
    this.#blockMs = random() < 0.5 ? 400 : 5000
    const showsWaiting = random() < 0.7
    this.#machines = Array.from({ length: 3 }, () => ({ lagMs: random() * 3500, showsWaiting }))
  }

  /** The client that this network answers, under a descriptor of its own. */
  connect(id: string): ChainDescriptor {
    const chain: ChainDescriptor = {
      id,
      kind: 'evm',
      name: 'Fake',
      chainId: 7,
      gasToken: { symbol: 'ETH', decimals: 18 },
      rpcs: ['https://one', 'https://two'],
      explorer: '',
      defaultEnabled: true,
    }
    const endpoint = custom(
      {
        request: async ({ method, params }) => {
          const answer = () => this.#answer(method, params as unknown[])
          const trouble = method === 'eth_sendRawTransaction' ? 4 : 1
          return this.#fair ? answer() : askBadly(this.#random, { timeoutMs: 8000, trouble }, answer)
        },
      },
      { retryCount: 1, retryDelay: 10 },
    )
    const client = createClient({
      chain: {
        id: 7,
        name: 'Fake',
        nativeCurrency: { name: 'E', symbol: 'E', decimals: 18 },
        rpcUrls: { default: { http: [] } },
      },
      transport: fallback([endpoint, endpoint], { retryCount: 0 }),
    })
    // In any order, and each alone: a client that isn't here would ask for hosts that don't exist.
    for (const rpcs of [chain.rpcs, chain.rpcs.toReversed(), ...chain.rpcs.map((rpc) => [rpc])])
      evmClientCache.set(evmClientKey({ ...chain, rpcs }), client as EvmClient)
    return chain
  }

  /** What reached somebody, once everything that still waits has had its time. */
  received(to: string): bigint {
    this.#mineUntil(Infinity)
    return this.#mined
      .filter((one) => one.to === to && !one.reverts)
      .reduce((sum, one) => sum + one.value, 0n)
  }

  fateOf(hash: string): 'paid' | 'reverted' | 'nothing' {
    this.#mineUntil(Infinity)
    const found = this.#mined.find((one) => one.hash === hash)
    return found ? (found.reverts ? 'reverted' : 'paid') : 'nothing'
  }

  /** Whether a node refused this transaction, or one to this recipient, and kept it. No wallet can know that. */
  wasWithheld(hashOrRecipient: string): boolean {
    return this.#lied.has(hashOrRecipient)
  }

  /** Somebody pays from the same account with another device. */
  payElsewhere(): void {
    this.#mineUntil(Date.now())
    const nonce = this.#mined.length
    this.#waiting = this.#waiting.filter((one) => one.nonce !== nonce)
    const hash = keccak256(toHex(`elsewhere ${nonce} ${this.#random()}`))
    this.#add({ hash, to: 'elsewhere', value: 1n, nonce, maxFee: FEE * 100n })
  }

  /** From now on no request goes wrong, and every block that will ever be is there. */
  behave(): void {
    this.#fair = true
  }

  #answer(method: string, params: unknown[]): unknown {
    const now = Date.now()
    this.#mineUntil(now)
    const machine = this.#machines[Math.floor(this.#random() * this.#machines.length)]
    const seen = this.#fair ? Infinity : now - (machine?.lagMs ?? 0)
    const mined = this.#mined.filter(({ at }) => at <= seen)
    const known = (hash: unknown) => mined.find((one) => one.hash === hash)
    switch (method) {
      case 'eth_chainId':
        return toHex(7)
      case 'eth_call':
        return '0x'
      case 'eth_estimateGas':
        return toHex(GAS)
      case 'eth_maxPriorityFeePerGas':
        return toHex(this.#random() < 0.7 ? 1 : 2)
      case 'eth_getBlockByNumber':
        return { number: toHex(mined.length), baseFeePerGas: toHex(FEE), timestamp: '0x1', transactions: [] }
      case 'eth_getBalance':
        return toHex(this.#balance(mined))
      case 'eth_getTransactionCount':
        return toHex(
          params[1] === 'pending' && machine?.showsWaiting ? this.#nextFree(mined.length) : mined.length,
        )
      case 'eth_getTransactionReceipt': {
        const found = known(params[0])
        if (this.#fair || this.#random() > 0.1) return found ? receiptOf(found) : null
        const lies = [
          { status: null },
          { status: '0x0', blockNumber: null },
          { status: '0x0', transactionHash: zeroHash },
        ]
        return {
          ...receiptOf({ hash: params[0] as Hex, reverts: false }),
          ...lies[Math.floor(this.#random() * 3)],
        }
      }
      case 'eth_getTransactionByHash': {
        const waits = machine?.showsWaiting && this.#waiting.find((one) => one.hash === params[0])
        const found = known(params[0]) ?? waits
        return found ? { hash: found.hash, nonce: toHex(found.nonce), value: toHex(found.value) } : null
      }
      case 'eth_sendRawTransaction':
        return this.#take(params[0] as Hex, mined)
      default:
        throw Object.assign(new Error(`no ${method}`), { code: -32601 })
    }
  }

  #take(signed: Hex, mined: readonly Payment[]): Hex {
    const hash = keccak256(signed)
    const { to, value = 0n, nonce = 0, maxFeePerGas: maxFee = 0n } = parseTransaction(signed)
    if (this.#waiting.some((one) => one.hash === hash)) throw new Refusal('already known')
    if (nonce < mined.length) throw new Refusal('nonce too low')
    if (this.#balance(mined) < value + maxFee * GAS)
      throw new Refusal('insufficient funds for gas * price + value')
    if (!this.#fair && this.#random() < 0.1) throw new Refusal('transaction underpriced')
    if (!this.#fair && this.#random() < 0.12) {
      this.#refusedUntil.set(hash, Date.now() + 2000)
      if (this.#random() < 0.7) {
        this.#withheld.push({
          hash,
          to: String(to),
          value,
          nonce,
          maxFee,
          at: Date.now() + this.#random() * 20_000,
        })
        this.#lied.add(hash).add(String(to))
      }
    }
    if (Date.now() < (this.#refusedUntil.get(hash) ?? 0))
      throw new Refusal('insufficient funds for gas * price + value')
    const rival = this.#waiting.find((one) => one.nonce === nonce)
    if (rival && maxFee * 10n < rival.maxFee * 11n) throw new Refusal('replacement transaction underpriced')
    this.#waiting = this.#waiting.filter((one) => one !== rival)
    // A machine that is behind takes what can't get into a block any more.
    if (nonce >= this.#mined.length) this.#add({ hash, to: String(to), value, nonce, maxFee })
    return hash
  }

  #add(payment: Unmined, now = Date.now()): void {
    const random = this.#random
    const lost = random() < 0.08
    this.#waiting.push({
      ...payment,
      minedAt: now + (random() < 0.1 ? random() * 300_000 : random() * this.#blockMs),
      forgottenAt: lost ? now + random() * 10_000 : Infinity,
      reverts: random() < 0.05,
    })
  }

  #mineUntil(now: number): void {
    const due = this.#withheld.filter(({ at }) => at <= now).toSorted((a, b) => a.at - b.at)
    this.#withheld = this.#withheld.filter(({ at }) => at > now)
    for (const { at, ...payment } of due) {
      this.#makeBlocks(at)
      if (payment.nonce < this.#mined.length) continue
      // It reaches the block's maker first, whatever else waits with its nonce.
      this.#waiting = this.#waiting.filter(({ nonce }) => nonce !== payment.nonce)
      this.#add(payment, at)
    }
    this.#makeBlocks(now)
  }

  #makeBlocks(now: number): void {
    for (;;) {
      const last = this.#mined.at(-1)?.at ?? 0
      const next = this.#waiting.find((one) => one.nonce === this.#mined.length)
      const at = next && Math.max(next.minedAt, last)
      if (!next || at === undefined || (next.forgottenAt > at && at > now)) return
      if (next.forgottenAt <= at) {
        if (next.forgottenAt > now) return
        this.#waiting = this.#waiting.filter((one) => one !== next)
        continue
      }
      this.#waiting = this.#waiting.filter((one) => one.nonce !== next.nonce)
      this.#mined.push({ ...next, at })
    }
  }

  #nextFree(nonce: number): number {
    return this.#waiting.some((one) => one.nonce === nonce) ? this.#nextFree(nonce + 1) : nonce
  }

  #balance(mined: readonly Payment[]): bigint {
    return mined.reduce((left, one) => left - (one.reverts ? 0n : one.value) - GAS * FEE, this.#start)
  }
}

function receiptOf({ hash, reverts }: Pick<Payment, 'hash' | 'reverts'>): object {
  return {
    transactionHash: hash,
    status: reverts ? '0x0' : '0x1',
    gasUsed: toHex(GAS),
    effectiveGasPrice: toHex(FEE),
    blockHash: zeroHash,
    blockNumber: '0x1',
    logs: [],
  }
}
