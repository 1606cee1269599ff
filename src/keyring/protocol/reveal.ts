import type { Family } from './Family.ts'

/** Key texts of one account; a chain on which it has no key is left out. */
export interface AccountKeyTexts {
  evm?: string
  solana?: string
  near?: string
  nearQuantum?: string
  nearQuantumExpanded?: string
  algorandClassic?: string
  algorandClassicAddress?: string
}

export interface RevealMethods {
  revealAccountKeys(password: string, accountId: string): AccountKeyTexts
}

export const reveal: Family<RevealMethods> = {
  revealAccountKeys: ['gated', 2],
}
