import { type Hex, isAddressEqual } from 'viem'

import { earlierSent } from '#chains/evm/earlierSent.ts'
import { UserError } from '#lib/UserError.ts'
import { monad } from '#privacy/confidential/contracts/monad.ts'
import { protocolT as t } from '#privacy/confidential/protocolTexts.ts'

/** Throws while one may still land, and once when it has landed unseen: the balance has changed since the person decided. */
export async function assertNoOpenUpdate(owner: string, wrapper: Hex): Promise<void> {
  const earlier = await earlierSent(monad(), owner, ({ to }) => isAddressEqual(to, wrapper))
  if (earlier === 'open') throw new UserError(t('earlierOpen'), { code: 'earlier-open' })
  if (earlier === 'landed') throw new UserError(t('earlierLanded'), { code: 'earlier-landed' })
}
