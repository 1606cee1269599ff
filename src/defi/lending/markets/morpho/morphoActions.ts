/*
 * Builds the deposit and withdrawal transactions of a Morpho vault and hands them to `sendLendTx`
 * as callbacks that yield the steps. A vault outside the built-in list is flagged to the deposit
 * steps, while a withdrawal first settles what "everything" means for the owner.
 */
import { evmClient } from '#chains/evm/evmClient.ts'
import { MORPHO_VAULTS, type MorphoVault } from '#config/deployment/lending.ts'
import { ALL } from '#defi/lending/markets/core/amounts.ts'
import { depositSteps, withdrawStep } from '#defi/lending/markets/erc4626Steps.ts'
import { balanceOf } from '#defi/lending/markets/lendReads.ts'
import { type Lender, type LendOutcome, sendLendTx } from '#defi/lending/markets/sendLendTx.ts'
import { lendStepT as t } from '#defi/lending/markets/texts.ts'
import { UserError } from '#lib/UserError.ts'

const VENUE = { name: 'Morpho' }

/** Any contract can pass for one of these. */
export const isPasted = ({ address }: MorphoVault): boolean =>
  !MORPHO_VAULTS.some((vault) => vault.address === address)

export const depositMorpho = (lender: Lender, vault: MorphoVault, amount: string): Promise<LendOutcome> =>
  sendLendTx(lender, VENUE, () => depositSteps(lender, vault, amount, isPasted(vault)))

export const withdrawMorpho = (lender: Lender, vault: MorphoVault, amount: string): Promise<LendOutcome> =>
  sendLendTx(lender, VENUE, async (owner) => {
    // `ALL` becomes the owner's raw share balance, a bigint, while a typed amount stays text. The
    // zero check below therefore catches an empty vault, not a typed "0".
    const wanted = amount === ALL ? await balanceOf(evmClient(lender.chain), vault.address, owner) : amount
    if (wanted === 0n) throw new UserError(t('emptyVault'))
    return [withdrawStep(lender, vault, wanted)]
  })
