/*
 * Keeps private balances per account and token, fed by the deposit events of the pool contract.
 * Callers run follow first to take in new deposits, then read balanceOf or shift sums with move.
 * The contract's real holdings are read separately through reserves, as moves in the ledger do not
 * touch them.
 */
import { type Address, type Hex, erc20Abi, parseAbiItem, toEventSelector, zeroAddress } from 'viem'

import { contract } from '#world/contracts/compile.ts'
import { contractAt } from '#world/evm/place.ts'
import type { EvmChain } from '#world/evm/chain.ts'

export const POOL: Address = '0xd64EF1417EB047ed0b54736a5a41F01178C391c6'

const DEPOSITED = toEventSelector(
  parseAbiItem('event Deposited(address indexed account, address indexed token, uint256 credited)'),
)

/**
 * Both indexed arguments of the event arrive as topics behind its selector; the credited sum is
 * the data.
 */
interface Log {
  topics: [Hex, Hex, Hex]
  data: Hex
}

/** Who has how much in the pool of one network. Only the service knows it; the money is in the pool's contract. */
export function createLedger(chain: EvmChain) {
  const balances = new Map<string, bigint>()
  const depositors = new Set<string>()
  // The first block not yet searched. After a search up to block 12 it is 13, so a call without
  // new blocks returns early.
  let read = 0n
  // Lowercase, so that checksummed and plain spellings of an address share one balance.
  const keyOf = (account: string, token: string) => `${account} ${token}`.toLowerCase()
  const balanceOf = (account: string, token: string) => balances.get(keyOf(account, token)) ?? 0n
  // Does not look whether the balance goes below zero; callers check before they take.
  const move = (account: string, token: string, by: bigint) =>
    void balances.set(keyOf(account, token), balanceOf(account, token) + by)
  const pool = async () => contractAt(await chain.engine(), POOL, contract('pool/PrivacyPool').abi)

  const follow = async () => {
    const { ask } = await chain.engine()
    const latest = BigInt(await ask<Hex>('eth_blockNumber'))
    if (latest < read) return
    const range = { fromBlock: `0x${read.toString(16)}`, toBlock: `0x${latest.toString(16)}` }
    read = latest + 1n
    const logs = await ask<Log[]>('eth_getLogs', [{ ...range, address: POOL, topics: [DEPOSITED] }])
    for (const { topics, data } of logs) {
      // A topic is 32 bytes wide, and the address sits in its last 40 hex digits.
      const account = `0x${topics[1].slice(-40)}`
      depositors.add(account)
      move(account, `0x${topics[2].slice(-40)}`, BigInt(data))
    }
  }
  let following = Promise.resolve()
  return {
    balanceOf,
    move,
    pool,
    // Runs queue up behind one another. Two at once could read the same block range and credit a
    // deposit twice.
    follow: () => (following = following.then(follow)),
    isDepositor: (account: string) => depositors.has(account.toLowerCase()),
    /** What the contract itself has. */
    reserves: async (token: Address) => {
      const engine = await chain.engine()
      return token === zeroAddress
        ? BigInt(await engine.ask<Hex>('eth_getBalance', [POOL, 'latest']))
        : contractAt(engine, token, erc20Abi).read<bigint>('balanceOf', [POOL])
    },
  }
}

export type Ledger = ReturnType<typeof createLedger>
