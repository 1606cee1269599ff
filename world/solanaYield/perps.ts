/*
 * Writes the accounts of a perpetuals pool and of single positions in it, as plain data with no
 * handlers behind them. Positions name the same custody addresses that the pool lists.
 */
import type { Address } from '@solana/kit'

import { bytesOf, derivedAddress, WRAPPED_SOL } from '#world/solana/addresses.ts'
import type { SolanaEngine } from '#world/solana/engine.ts'

import { USDC, withFields } from './layouts.ts'

const PROGRAM = 'PERPHjGBqRHArX4DySjwM6UJHiR3sWAatqfdBS2qQJu' as Address
const POOL = '5BUwFW4nRbftYTDMbgxykoFWqWHPzahFSNAaaaJtVKsq' as Address
const SOL_CUSTODY = derivedAddress(PROGRAM, 'sol')
const USDC_CUSTODY = derivedAddress(PROGRAM, 'usdc')

/**
 * The name's length is at 8 and the name at 12, so the list's count falls at 16 and its 32-byte
 * addresses at 20 and 52.
 */
export function addPerpsPool({ setAccount }: SolanaEngine): void {
  // A name of four bytes stands before the list.
  setAccount(
    POOL,
    PROGRAM,
    withFields(Buffer.alloc(200), { 8: [4, 4], 16: [2, 4], 20: SOL_CUSTODY, 52: USDC_CUSTODY }),
  )
  setAccount(SOL_CUSTODY, PROGRAM, withFields(Buffer.alloc(200), { 40: WRAPPED_SOL }))
  setAccount(USDC_CUSTODY, PROGRAM, withFields(Buffer.alloc(200), { 40: USDC, 105: [1, 1] }))
}

/** $1,000 of SOL on $200 of collateral. */
export function openPerpsPosition(
  { setAccount }: SolanaEngine,
  owner: Address,
  entryUsd: number,
  side: 'long' | 'short' = 'long',
): void {
  const [tag, collateral] = side === 'long' ? [1, SOL_CUSTODY] : [2, USDC_CUSTODY]
  // Side and collateral are among the seeds, so an owner can hold a long and a short, while a
  // second long lands on the first one's address.
  const address = derivedAddress(
    PROGRAM,
    'position',
    ...[owner, POOL, SOL_CUSTODY, collateral].map(bytesOf),
    Uint8Array.of(tag),
  )
  // Dollar values have six decimals: an entry price of 150.25 is stored as 150,250,000.
  const position = withFields(Buffer.alloc(216), {
    8: owner,
    72: SOL_CUSTODY,
    104: collateral,
    152: [tag, 1],
    153: [Math.round(entryUsd * 1e6), 8],
    161: [1_000_000_000, 8],
    169: [200_000_000, 8],
  })
  setAccount(address, PROGRAM, position)
}
