import type { Address, Hex } from 'viem'

import type { Engine } from '#world/evm/engine.ts'

import { ESCROW } from './places.ts'

export interface Deposit {
  id: bigint
  depositor: Address
  token: Address
  remaining: bigint
  outstanding: bigint
  taken: bigint
  withdrawn: bigint
  createdAt: bigint
  updatedAt: bigint
  method: Hex
  payee: Hex
  currency: Hex
  /** Zero where the rate follows an oracle. */
  fixedRate: bigint
}

export interface Intent {
  hash: Hex
  depositId: bigint
  amount: bigint
  rate: bigint
  status: number
  signaledAt: bigint
  expiresAt: bigint
  settledAt: bigint
}

export type Book = Awaited<ReturnType<typeof readBook>>

/** What was paid into an order. */
export interface Payin {
  id: string
  depositId: bigint
  txHash: Hex
}

/** Every order of the escrow, every buyer's claim on one, and every payment into one. */
export async function readBook(engine: Engine) {
  const [deposits, intents] = await engine.read<[Omit<Deposit, 'id'>[], Intent[]]>(
    'peer/PeerEscrow',
    ESCROW,
    'book',
  )
  const logs = await engine.ask<{ transactionHash: Hex; logIndex: Hex; topics: Hex[] }[]>('eth_getLogs', [
    { address: ESCROW, fromBlock: 'earliest', toBlock: 'latest' },
  ])
  return {
    deposits: deposits.map((deposit, id): Deposit => ({ ...deposit, id: BigInt(id) })).slice(1),
    intents,
    payins: logs.map(({ transactionHash: txHash, logIndex, topics: [, order = '0x0'] }): Payin => {
      return { id: `${txHash}_${Number(logIndex)}`, depositId: BigInt(order), txHash }
    }),
  }
}
