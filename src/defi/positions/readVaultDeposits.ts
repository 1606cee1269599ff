/*
 * Lists the Morpho vaults where an owner has a position and tells whether the list is complete.
 * Vaults missing from the main read are asked for the owner's shares, and isWhole holds only if
 * each answers 0.
 */
import type { Address } from 'viem'

import { MORPHO_VAULTS } from '#config/deployment/lending.ts'
import { lendClient } from '#defi/lending/markets/lendChain.ts'
import { balanceOf } from '#defi/lending/markets/lendReads.ts'
import { readMorphoVaults } from '#defi/lending/markets/morpho/morphoReads.ts'
import { unlessRefused } from '#defi/liquidity/unlessRefused.ts'

/** A vault that couldn't be read is only missed when the owner may have shares of it. */
export async function readVaultDeposits(owner: string) {
  const vaults = await readMorphoVaults(owner)
  const unread = MORPHO_VAULTS.filter(({ address }) => !vaults.some((one) => one.address === address))
  // Settled, so that a failed balance makes isWhole false instead of losing the deposits already
  // found.
  const shares = await Promise.allSettled(
    unread.map(({ address }) => unlessRefused(balanceOf(lendClient(), address, owner as Address), 0n)),
  )
  return {
    deposits: vaults.filter(({ position }) => position > 0),
    isWhole: shares.every((read) => read.status === 'fulfilled' && read.value === 0n),
  }
}
