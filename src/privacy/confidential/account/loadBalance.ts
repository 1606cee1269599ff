/*
 * Reads an account with the owner's keys for the given version and condenses it into the figures
 * to display. It changes nothing, and a failure to get the keys or read the account rejects the
 * whole load.
 */
import { monad } from '#chains/evm/monad.ts'
import type { Hex } from '#lib/encoding/hex.ts'
import type { ConfidentialOwner, LoadedBalance } from '#privacy/confidential/ConfidentialVersion.ts'
import { confidentialKeysFor } from '#privacy/confidential/keys.ts'
import { reachWithoutSkip } from '#privacy/confidential/bearer/tavriskReads.ts'

import { readConfidentialAccount } from './readConfidentialAccount.ts'

/** What a screen shows of a balance of version 2 or 3. */
export async function loadBalance(
  version: 2 | 3,
  owner: ConfidentialOwner,
  wrapper: Hex,
): Promise<LoadedBalance> {
  const keys = await confidentialKeysFor(owner, version)
  const { view, unconsumed } = await readConfidentialAccount(
    monad(),
    wrapper,
    owner.account.evmAddress as Hex,
    keys,
  )
  const { total, incoming, pendingCount } = view
  const unreadable = unconsumed
    .filter(({ kind }) => kind === 'skipped')
    .map(({ index, from }) => ({ index, from }))
  // `reach` ends at the first note that doesn't open: with 2 folded in and 5, an unreadable note
  // and 7 queued, the total is 14 but the reach 7.
  const { withoutSkip: reach } = reachWithoutSkip({ view, unconsumed })
  return { total, reach, incoming, pendingCount, unreadable }
}
