import { type Address, encodeFunctionData, erc4626Abi } from 'viem'

import type { LendAsset } from '#config/deployment/lending.ts'

import { approveIfShort, lendAmountUnits, paidInto } from './fundingSteps.ts'
import type { Lender, LendStep } from './sendLendTx.ts'
import { lendStepT as t } from './texts.ts'

interface Vault {
  readonly address: Address
  readonly symbol: string
  readonly asset: LendAsset
}

const ownerOf = ({ account }: Lender) => account.evmAddress as Address

export async function depositSteps(
  lender: Lender,
  { address, symbol, asset }: Vault,
  amount: string,
): Promise<LendStep[]> {
  const units = lendAmountUnits(amount, asset.decimals)
  const data = encodeFunctionData({
    abi: erc4626Abi,
    functionName: 'deposit',
    args: [units, ownerOf(lender)],
  })
  return [
    await approveIfShort(lender, asset, address, units),
    {
      label: t('depositingInto', { symbol }),
      call: { to: address, data },
      ...paidInto(address, asset, units),
    },
  ]
}

/** A text is an amount of the asset, a big integer one of shares. */
export function withdrawStep(
  lender: Lender,
  { address, symbol, asset }: Vault,
  amount: string | bigint,
): LendStep {
  const owner = ownerOf(lender)
  const [functionName, units] =
    typeof amount === 'bigint'
      ? (['redeem', amount] as const)
      : (['withdraw', lendAmountUnits(amount, asset.decimals)] as const)
  const data = encodeFunctionData({ abi: erc4626Abi, functionName, args: [units, owner, owner] })
  return { label: t('withdrawingFrom', { symbol }), call: { to: address, data } }
}
