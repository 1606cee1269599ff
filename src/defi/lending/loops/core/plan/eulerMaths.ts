import { type Address, concat, keccak256, toHex } from 'viem'

/** The EVC gives an owner the 256 addresses that differ from theirs in the last byte. */
export function eulerSubAccount(owner: Address, subAccount: number): Address {
  if (!Number.isInteger(subAccount) || subAccount < 0 || subAccount > 255)
    throw new Error('subAccount 0..255')
  return toHex(BigInt(owner) ^ BigInt(subAccount), { size: 20 })
}

/** Never 0, so a loop doesn't share its health with the main account. */
export const eulerSubAccountId = (collateralVault: Address, debtVault: Address): number =>
  Number(BigInt(keccak256(concat([collateralVault, debtVault]))) % 255n) + 1

export const eulerPlanHealth = (
  collateralValue: bigint,
  debtValue: bigint,
  ltvLiqBps: number,
): bigint | undefined =>
  debtValue === 0n ? undefined : (collateralValue * BigInt(ltvLiqBps) * 10n ** 18n) / (10_000n * debtValue)
