import { assertOnce } from '#chains/once.ts'
import type { Hex } from '#lib/encoding/hex.ts'
import { HIDDEN_CHANGE } from '#portfolio/private/hiddenBalances.ts'
import { monad } from '#privacy/confidential/contracts/monad.ts'

/** Two updates of one hidden balance on the same state would make one of them worthless. */
export const updateOnce = (wrapper: Hex): string => HIDDEN_CHANGE + wrapper.toLowerCase()

/** Before a proof is made: throws while an update may still land, and once when it has landed unseen. */
export const assertNoOpenUpdate = (owner: string, wrapper: Hex): Promise<void> =>
  assertOnce(monad(), owner, updateOnce(wrapper))
