import { formatUnits, parseUnits } from 'viem'

import type { Chain, Pool } from '#world/chain.ts'
import type { Clock } from '#world/clock.ts'
import type { Service } from '#world/service.ts'

export interface Payment {
  id: string
  /** Another name that explorers know it by. */
  alias?: string
  from: string
  to: string
  amount: bigint
  /** The token that moved; the chain's own coin when left out. */
  asset?: string
  /** Paid by the sender in the chain's own coin. */
  fee?: bigint
  memo?: string
  /** What a pool paid for it. */
  bought?: { to: string; asset: string; amount: bigint }
  /** Why it moved nothing. The fee is gone all the same. */
  failed?: string
}

export interface Landed extends Payment {
  atMs: number
  height: number
}

/** Who has what on a chain of accounts, and how it got there. */
export interface Book {
  now: () => number
  height: () => number
  /** When a block was made. */
  timeOf: (height: number) => number
  /** Whether anything ever reached it. */
  exists: (owner: string) => boolean
  balance: (owner: string, asset?: string) => bigint
  held: (owner: string) => readonly (readonly [asset: string, amount: bigint])[]
  pool?: Pool
  /** The newest first. */
  landed: readonly Landed[]
  of: (owner: string) => readonly Landed[]
  find: (id: string) => Landed | undefined
  land: (payment: Payment) => void
  /** The next payment that a person made fails in its block for this reason. */
  failNext: (why: string) => void
  /** Does it now or, while no blocks are made, with the next one. */
  take: (work: () => void) => void
  mining: (on: boolean) => void
  mine: (blocks: number) => void
}

/** The chain's own coin among the assets. */
const COIN = ''
/** Pays without having anything. */
export const FAUCET = 'faucet'

export function createBook(clock: Clock, blockMs: number, firstBlock: number): Book {
  const accounts = new Map<string, Map<string, bigint>>()
  const landed: Landed[] = []
  const waiting: (() => void)[] = []
  const started = clock.now()
  let paused = false
  let mined = 0
  let failure: string | undefined

  const height = () => firstBlock + Math.floor((clock.now() - started) / blockMs) + landed.length + mined
  const balance = (owner: string, asset = COIN) => accounts.get(owner)?.get(asset) ?? 0n
  const change = (owner: string, asset: string, by: bigint) => {
    const account = accounts.get(owner) ?? new Map<string, bigint>()
    accounts.set(owner, account.set(asset, balance(owner, asset) + by))
  }
  const landWaiting = () => {
    for (const work of waiting.splice(0)) work()
  }

  return {
    now: clock.now,
    height,
    timeOf: (at) => started + (at - firstBlock - landed.filter((one) => one.height <= at).length) * blockMs,
    exists: (owner) => accounts.has(owner),
    balance,
    held: (owner) =>
      [...(accounts.get(owner) ?? [])].filter(([asset, amount]) => asset !== COIN && amount > 0n),
    landed,
    of: (owner) => landed.filter(({ from, to }) => from === owner || to === owner),
    find: (id) => landed.find((one) => one.id === id || one.alias === id),
    land: (payment) => {
      const failed = payment.failed ?? (payment.from === FAUCET ? undefined : failure)
      if (payment.from !== FAUCET) failure = undefined
      const settled = { ...payment, ...(failed !== undefined && { failed }) }
      for (const { owner, asset, by } of movesOf(settled)) change(owner, asset, by)
      landed.unshift({ ...settled, atMs: clock.now(), height: height() + 1 })
    },
    failNext: (why) => void (failure = why),
    take: (work) => {
      if (paused) waiting.push(work)
      else work()
    },
    mining: (on) => {
      paused = !on
      if (on) landWaiting()
    },
    mine: (blocks) => {
      landWaiting()
      mined += blocks
    },
  }
}

/** What a payment changes, its fee included. */
export function movesOf(payment: Payment): { owner: string; asset: string; by: bigint }[] {
  const { from, to, amount, asset = COIN, fee = 0n, bought, failed } = payment
  const moves = [{ owner: from, asset: COIN, by: -fee }]
  if (failed === undefined) {
    moves.push({ owner: from, asset, by: -amount }, { owner: to, asset, by: amount })
    if (bought) moves.push({ owner: bought.to, asset: bought.asset, by: bought.amount })
  }
  return moves.filter(({ owner }) => owner !== FAUCET)
}

/** What a call of the pool asks for. */
export interface SwapTerms {
  receiver: string
  minOut: bigint
}

/** The payment as the pool's contract settles it now; as it is without `terms`. */
export function swapped({ pool }: Book, payment: Payment, terms: SwapTerms | undefined): Payment {
  if (!pool || !terms) return payment
  const amount = pool.pays(payment.amount)
  if (amount < terms.minOut) return { ...payment, failed: 'output below the minimum' }
  return { ...payment, bought: { to: terms.receiver, asset: pool.asset, amount } }
}

export interface CoinFacts {
  title: string
  symbol: string
  decimals: number
  /** Tokens that can be given away here, by symbol. */
  tokens?: Readonly<Record<string, { asset: string; decimals: number }>>
  /** A new id for a payment of the world itself, written as this chain writes them. */
  newId: () => string
  /** How a payment that a node took can fail in its block; left out where blocks hold none that failed. */
  failure?: string
  answer: Service
}

/** A chain whose truth is a book. */
export function bookChain(book: Book, facts: CoinFacts): Chain {
  const { title, symbol, decimals, tokens = {}, newId, failure, answer } = facts
  const amountOf = ({ amount, asset }: Payment) => {
    const [name, token] = Object.entries(tokens).find(([, one]) => one.asset === asset) ?? []
    return `${formatUnits(amount, token?.decimals ?? decimals)} ${name ?? asset ?? symbol}`
  }
  return {
    title,
    symbol,
    answer,
    fund: async (to, amount, wanted = symbol) => {
      const token = wanted === symbol ? undefined : tokens[wanted]
      if (wanted !== symbol && !token) throw new Error(`${title} has no ${wanted} here.`)
      const id = newId()
      book.land({
        id,
        from: FAUCET,
        to,
        amount: parseUnits(amount, token?.decimals ?? decimals),
        ...(token ? { asset: token.asset } : {}),
      })
      return id
    },
    transaction: async (id) => {
      const found = book.find(id)
      if (!found) return undefined
      const { from, to, fee = 0n, memo, failed, atMs, height } = found
      return {
        failed: failed !== undefined,
        facts: {
          Transaction: id,
          ...(failed === undefined ? {} : { Error: failed }),
          From: from,
          To: to,
          Amount: amountOf(found),
          Fee: `${formatUnits(fee, decimals)} ${symbol}`,
          ...(memo === undefined ? {} : { Memo: memo }),
          Block: String(height),
          Time: new Date(atMs).toUTCString(),
        },
      }
    },
    transactionsOf: async (address) => book.of(address).map(({ id }) => id),
    received: async (address, wanted) =>
      book.landed.filter(
        ({ to, asset, failed }) =>
          to === address &&
          failed === undefined &&
          asset === (wanted === symbol ? undefined : tokens[wanted]?.asset),
      ),
    ...(failure !== undefined && { failNext: () => book.failNext(failure) }),
    openPool: (pool) => void (book.pool = pool),
    mining: async (on) => book.mining(on),
    mine: async (blocks) => book.mine(blocks),
  }
}
