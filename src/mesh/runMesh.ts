import type { WalletAccount } from '#keyring/core/walletAccount.ts'

import { startMesh } from './mesh.ts'
import { watchMeshAccount } from './offline/snapshots.ts'

/** The relay goes on after the stop; only the account is no longer asked about. */
export function runMesh({ account }: { account: WalletAccount }): () => void {
  void startMesh()
  watchMeshAccount(account.evmAddress)
  return () => watchMeshAccount(undefined)
}
