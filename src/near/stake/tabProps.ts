import type { WalletAccount } from '#keyring/core/walletAccount.ts'
import type { NearStakePrefill } from '#near/panelArgs.ts'

import type { StakeRun } from './useStakeRun.ts'

export interface StakeTabProps {
  account: WalletAccount
  /** The account's spendable NEAR; undefined while unknown. */
  freeYocto: bigint | undefined
  initial: NearStakePrefill
  runner: StakeRun
}
