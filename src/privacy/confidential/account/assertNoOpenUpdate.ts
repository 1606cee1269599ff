import { type Hex, isAddressEqual } from 'viem'

import { lookAtSent } from '#chains/evm/lookAtSent.ts'
import { isOpen, sentRecords } from '#chains/evm/sentLedger.ts'
import { UserError } from '#lib/UserError.ts'
import { monad } from '#privacy/confidential/contracts/monad.ts'
import { protocolT as t } from '#privacy/confidential/protocolTexts.ts'

/**
 * After a reload or in another tab a payment that is on its way looks as if it had never been made. Throws while one may
 * still land, and once when it has landed unseen: the balance has changed since the person decided.
 */
export async function assertNoOpenUpdate(owner: string, wrapper: Hex): Promise<void> {
  const chain = monad()
  const updates = (await sentRecords()).filter(
    (record) =>
      record.chainId === chain.id &&
      isOpen(record) &&
      record.from.toLowerCase() === owner.toLowerCase() &&
      isAddressEqual(record.to, wrapper),
  )
  for (const update of updates) {
    // One that was dropped gives its nonce to the next transaction.
    const { state } = await lookAtSent(chain, update)
    if (state === 'pending' || state === 'unknown')
      throw new UserError(t('earlierOpen'), { code: 'earlier-open' })
    if (state === 'confirmed') throw new UserError(t('earlierLanded'), { code: 'earlier-landed' })
  }
}
