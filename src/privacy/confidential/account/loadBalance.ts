import type { WalletAccount } from '#keyring/core/walletAccount.ts'
import type { Hex } from '#lib/encoding/hex.ts'
import type { LoadedBalance } from '#privacy/confidential/ConfidentialVersion.ts'
import { monad } from '#privacy/confidential/contracts/monad.ts'
import { confidentialKeysFor } from '#privacy/confidential/keys.ts'

import { readConfidentialAccount } from './readConfidentialAccount.ts'

/** What a screen shows of a balance of version 2 or 3. */
export async function loadBalance(account: WalletAccount, wrapper: Hex): Promise<LoadedBalance> {
  const keys = await confidentialKeysFor(account)
  const { view, unconsumed } = await readConfidentialAccount(
    monad(),
    wrapper,
    account.evmAddress as Hex,
    keys,
  )
  const { total, incoming, pendingCount } = view
  const unreadable = unconsumed
    .filter(({ kind }) => kind === 'skipped')
    .map(({ index, from }) => ({ index, from }))
  return { total, incoming, pendingCount, unreadable }
}
