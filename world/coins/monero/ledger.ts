import { randomBytes, randomInt } from 'node:crypto'

import type { Clock } from '#world/clock.ts'
import { createBook } from '#world/coins/book.ts'
import { amountFor, decoy, type Output, outputFor } from './outputs.ts'
import { checkedTransaction, type Transaction } from './transaction.ts'

const DECOYS = 64
/** Blocks until what a transaction made can be spent. */
const LOCKED = 10

interface Landed extends Output {
  txId: string
  height: number
  unlocked: number
  /** Each transaction in whose rings it was. */
  spentBy: { txId: string; keyImage: string }[]
}

/** Somebody who let a light-wallet server look for their money. */
export interface Viewer {
  address: string
  viewKey: string
}

export interface Known {
  id: string
  fee: bigint
  atMs: number
  /** Without one it waits for a block. */
  height?: number
}

export type MoneroLedger = ReturnType<typeof createLedger>

/** Outputs, and who has spent them. Nobody's balance is written anywhere: it follows from a view key. */
export function createLedger(clock: Clock) {
  const { height, take, mining, mine } = createBook(clock, 120_000, 3_580_000)
  const known = new Map<string, Known>()
  const keyImages = new Set<string>()
  const chain: Landed[] = []

  const land = (output: Output, txId: string, unlocked = height()) => {
    chain.push({ ...output, txId, height: height(), unlocked, spentBy: [] })
  }
  /** Made late: most worlds never ask for them. */
  const fillWithDecoys = () => {
    while (chain.length < DECOYS) land(decoy(), '')
  }
  const outputAt = (index: number) => {
    const output = chain[index]
    if (!output) throw new Error('Unknown ring member')
    return output
  }
  const member = (index: number) => {
    const { key, commitment } = outputAt(index)
    return { global_index: String(index), public_key: key.toHex(), rct: commitment.toHex() }
  }
  const settle = ({ id, fee }: Transaction | Known) => {
    known.set(id, { id, fee, atMs: clock.now(), height: height() + 1 })
  }

  return {
    height,
    mining,
    mine,
    find: (id: string) => known.get(id),

    pay: (address: string, amount: bigint) => {
      fillWithDecoys()
      const id = randomBytes(32).toString('hex')
      land(outputFor(address, amount), id)
      settle({ id, fee: 0n, atMs: 0 })
      return id
    },

    /** Decoys belong to nobody, so a ring member that has an owner is the one spent. */
    outputsOf: ({ address, viewKey }: Viewer) =>
      chain.flatMap((output, index) => {
        const amount = index < DECOYS ? undefined : amountFor(output, address, viewKey)
        if (amount === undefined) return []
        return { ...output, ...member(index), amount, isLocked: output.unlocked > height() }
      }),

    decoys: (count: number) => {
      fillWithDecoys()
      const picked = new Set<number>()
      while (picked.size < Math.min(count, DECOYS)) picked.add(randomInt(DECOYS))
      return [...picked].map(member)
    },

    /** Throws the reason of a refusal. What is known already is taken again, and moves nothing. */
    submit: (hex: string): void => {
      const transaction = checkedTransaction(Buffer.from(hex, 'hex'), outputAt)
      const { id, fee, inputs, outputs } = transaction
      if (known.has(id)) return
      const images = inputs.map(({ keyImage }) => keyImage.toHex())
      if (new Set(images).size < images.length || images.some((image) => keyImages.has(image)))
        throw new Error('double spend')
      for (const { ring, keyImage } of inputs) {
        keyImages.add(keyImage.toHex())
        for (const index of ring) outputAt(index).spentBy.push({ txId: id, keyImage: keyImage.toHex() })
      }
      known.set(id, { id, fee, atMs: clock.now() })
      take(() => {
        for (const output of outputs) land(output, id, height() + LOCKED)
        settle(transaction)
      })
    },
  }
}
