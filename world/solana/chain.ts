/*
 * Presents the Solana engine as one of the world's chains and starts it only when something needs
 * it. Features queue their jobs with `prepare`, and the first call of `engine` starts the chain
 * and runs them. Requests, payments, names and mining start it, while the two lookups of past
 * transactions don't. A job queued after the start has finished isn't run.
 */
import { createHash } from 'node:crypto'

import { getAddressEncoder, getProgramDerivedAddress, type Address } from '@solana/kit'

import type { Chain } from '#world/chain.ts'
import type { Clock } from '#world/clock.ts'
import { answerCalls } from '#world/jsonRpc.ts'
import type { SolanaEngine } from './engine.ts'

const NAMES = 'namesLPneVptA9Z5rqUDD9tMTWEJwofgaYwp8cawRkX' as Address
const SOL_DOMAIN = '58PwtjSDuFHuUkYjH9BYnnQKHfwo9reZhC2zMJv9JPkx' as Address

export type SolanaJob = (engine: SolanaEngine) => unknown

export interface SolanaChain extends Chain {
  /** Starts the chain if need be, and resolves once every feature's accounts are written. */
  engine: () => Promise<SolanaEngine>
  /** Adds a job for the chain's start. */
  prepare: (job: SolanaJob) => void
}

export function solanaChain(clock: Clock): SolanaChain {
  const jobs: SolanaJob[] = []
  let started: Promise<SolanaEngine> | undefined
  const start = async () => {
    // The engine's module is imported here and not at the top, so that it is loaded from here only
    // when the chain starts.
    const made = await (await import('./engine.ts')).startSolana(clock)
    // Jobs run one by one in the order they were added, so a later one can use an earlier one's
    // accounts. A job has to use the engine it is given: awaiting `engine()` inside it would wait
    // for the start that is waiting for the job.
    for (const job of jobs) await job(made)
    return made
  }
  // The promise is stored before it settles, so callers at the same moment share one start. A
  // failed start is kept too, and later callers get the same error.
  const engine = () => (started ??= start())
  return {
    engine,
    prepare: (job) => void jobs.push(job),
    title: 'Solana',
    symbol: 'SOL',
    transaction: async (id) => {
      // Waits for a start under way but doesn't cause one. On a chain that hasn't started, the
      // transaction is simply not found.
      const found = (await started)?.ledger.landed.find(({ signature }) => signature === id)
      return (
        found && {
          failed: found.failed !== undefined,
          facts: {
            Transaction: id,
            ...(found.failed ? { Error: found.failed.text } : {}),
            From: found.accounts[0] ?? '',
            Slot: String(found.slot),
            Time: new Date(found.blockTimeMs).toUTCString(),
          },
        }
      )
    },
    transactionsOf: async (address) =>
      ((await started)?.ledger.landed ?? [])
        .filter(({ accounts }) => accounts.includes(address))
        .map(({ signature }) => signature),
    answer: async ({ body }) => answerCalls(body, (await engine()).methods),
    fund: async (to, amount, symbol = 'SOL') => (await engine()).pay(to as Address, amount, symbol),
    name: async (name, owner) => {
      const [address, data] = await nameRecord(name, owner as Address)
      ;(await engine()).setAccount(address, NAMES, data)
    },
    mining: async (on) => (await engine()).ledger.mining(on),
    mine: async (blocks) => (await engine()).ledger.mine(blocks),
  }
}

/** The account that the name service keeps for `alice.sol`: parent, owner and class, 32 bytes each. */
async function nameRecord(name: string, owner: Address): Promise<[Address, Uint8Array]> {
  const bytes = getAddressEncoder()
  // "Alice.sol" and "alice" both become "alice", and so lead to the same account.
  const label = name.toLowerCase().replace(/\.sol$/, '')
  const hashed = createHash('sha256').update(`SPL Name Service${label}`).digest()
  const none = new Uint8Array(32)
  // The order is part of the address: hashed name, class, parent. The record's data below has
  // another order, with the parent first and the class last.
  const seeds = [hashed, none, bytes.encode(SOL_DOMAIN)]
  const [address] = await getProgramDerivedAddress({ programAddress: NAMES, seeds })
  return [address, Uint8Array.from([...bytes.encode(SOL_DOMAIN), ...bytes.encode(owner), ...none])]
}
