import { earlierSent } from '#chains/evm/earlierSent.ts'
import { cindreval } from '#config/deployment/relics.ts'
import { UserError } from '#lib/UserError.ts'
import { monad } from '#privacy/confidential/contracts/monad.ts'

import { relicsT as t } from './texts.ts'

/** A second one would seal under the same tag, or move what has already left: it waits until the first has ended. */
export async function assertNoOpenRelicCall(owner: string): Promise<void> {
  const earlier = await earlierSent(
    monad(),
    owner,
    ({ recipient }) => recipient.toLowerCase() === cindreval.toLowerCase(),
  )
  if (earlier === 'open') throw new UserError(t('earlierOpen'), { code: 'earlier-open' })
  if (earlier === 'landed') throw new UserError(t('earlierLanded'), { code: 'earlier-landed' })
}
