import type { Portfolio } from '#portfolio/core/portfolio.ts'
import type { PqSolanaVaultView } from '#pq/solana/loadPqSolanaVault.ts'

import type { PqVaultScreen } from './usePqVault.ts'

/** What every sheet of the vault is given. */
export interface VaultTaskProps {
  readonly view: PqVaultScreen
  readonly vault: PqSolanaVaultView
  readonly portfolio: Portfolio | undefined
  /** The tick that each review asks for. One is enough while the panel is open. */
  readonly understood: boolean
  readonly setUnderstood: (understood: boolean) => void
  /** Why nothing can be sent from the vault now. */
  readonly blocked: string | undefined
  readonly onClose: () => void
}
