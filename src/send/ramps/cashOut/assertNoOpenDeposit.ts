import { type Hex, isAddressEqual } from 'viem'

import { activeChain } from '#chains/activeChain.ts'
import { lookAtSent } from '#chains/evm/lookAtSent.ts'
import { isOpen, sentRecords } from '#chains/evm/sentLedger.ts'
import { PEER_CONTRACTS } from '#config/deployment/ramps.ts'
import { UserError } from '#lib/UserError.ts'

import { cashOutT as t } from './texts.ts'

/**
 * Peer lists an order only once it is in a block, so after a reload or in another tab it looks as if there were none.
 * Throws while USDC is on its way to the escrow, and once when it has arrived unseen.
 */
export async function assertNoOpenDeposit(owner: Hex): Promise<void> {
  const base = activeChain('base')
  const deposits = (await sentRecords()).filter(
    ({ chainId, from, to }) =>
      chainId === base.id && isAddressEqual(from, owner) && isAddressEqual(to, PEER_CONTRACTS.ESCROW_V2),
  )
  for (const deposit of deposits.filter(isOpen)) {
    // One that was dropped gives its nonce to the next transaction.
    const { state } = await lookAtSent(base, deposit)
    if (state === 'pending' || state === 'unknown')
      throw new UserError(t('cashOut.err.earlierOpen'), { code: 'earlier-open' })
    if (state === 'confirmed') throw new UserError(t('cashOut.err.earlierLanded'), { code: 'earlier-landed' })
  }
}
