import { addressFor } from '#world/evm/place.ts'

const vault = (name: string, network: 'monad' | 'base', apy: number) => ({
  name,
  network,
  chainId: network === 'monad' ? 143 : 8453,
  vaultAddress: addressFor(`Earn ${name}`),
  apy,
})

/** The highest yield first. */
export const VAULTS = [
  vault('Harbor USDC', 'monad', 6.4),
  vault('Meadow USDC Prime', 'base', 5.9),
  vault('Lantern USDC Core', 'monad', 5.1),
]

export type Vault = (typeof VAULTS)[number]
