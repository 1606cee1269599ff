import type { PqTaskProps } from '#pq/screens/PqTask.ts'
import type { PqSolanaVaultView } from '#pq/solana/loadPqSolanaVault.ts'

import type { PqVaultScreen } from './usePqVault.ts'

export interface VaultTaskProps extends Omit<PqTaskProps, 'view' | 'state'> {
  readonly view: PqVaultScreen
  readonly vault: PqSolanaVaultView
}
