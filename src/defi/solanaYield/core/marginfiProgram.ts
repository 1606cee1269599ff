// Shares and their values have 48 fraction bits.

import { marginfi, MARGINFI_BANKS } from '#config/deployment/solanaYield.ts'
import { instruction, payer, signer, writable } from '#core/chains/solana/instruction.ts'
import { SYSTEM_PROGRAM_ID, TOKEN_PROGRAM_ID } from '#core/chains/solana/programIds.ts'
import { solanaAddressBytes as key } from '#core/chains/solana/solanaAddress.ts'

import { AccountReader } from './AccountReader.ts'
import { anchorDiscriminator, derive, SYSVARS, type TokenAccount } from './instructions.ts'

export type MarginfiBank = ReturnType<typeof decodeMarginfiBank>
export type MarginfiAccount = ReturnType<typeof decodeMarginfiAccount>

/**
 * Serves as the minimum length too: the last of the 16 balance slots ends at 72 + 104 × 16 = 1736,
 * well within it.
 */
export const MARGINFI_ACCOUNT_SIZE = 2312

/**
 * Share values stay bigint with their fraction bits, ready for sharesToAmount; only the rate
 * becomes a plain number.
 */
export function decodeMarginfiBank(address: string, data: Uint8Array) {
  if (data.length < 1864) throw new Error('not a Bank account')
  const reader = new AccountReader(data)
  return {
    address,
    group: reader.seek(41).pubkey(),
    assetShareValue: reader.seek(80).i128(),
    liabilityShareValue: reader.seek(96).i128(),
    liquidityVault: reader.seek(112).pubkey(),
    totalAssetShares: reader.seek(272).i128(),
    operationalState: reader.seek(608).u8(),
    /** Yearly, as a fraction; the stored scale ends at 1000 %. */
    lendingRate: (reader.seek(1380).u32() / 0xffff_ffff) * 10,
  }
}

export function decodeMarginfiAccount(address: string, data: Uint8Array) {
  if (data.length < MARGINFI_ACCOUNT_SIZE) throw new Error('not a MarginfiAccount')
  const reader = new AccountReader(data)
  // Slots start at 72, 176, 280 and so on, and a first byte of 0 marks one as unused. Those are
  // left out but the order of the rest is kept, which marginfiWithdrawIx passes on.
  const balances = Array.from({ length: 16 }, (_, slot) => 72 + 104 * slot)
    .filter((start) => reader.seek(start).u8() !== 0)
    .map((start) => ({
      bankPk: reader.seek(start + 1).pubkey(),
      assetShares: reader.seek(start + 40).i128(),
      liabilityShares: reader.seek(start + 56).i128(),
    }))
  return { address, balances }
}

/**
 * Two factors with 48 fraction bits each make a product with 96, which the shift drops, rounding
 * down. 100 shares at a value of 1.5 are (100 × 2^48) × (1.5 × 2^48), shifted to 150.
 */
export const sharesToAmount = (shares: bigint, shareValue: bigint): bigint => (shares * shareValue) >> 96n
/**
 * Treats the rate as compounding continuously: 0.05 a year becomes about 5.13 %.
 */
export const marginfiSupplyApy = (bank: MarginfiBank): number => Math.expm1(bank.lendingRate)
export const marginfiTotalDeposits = (bank: MarginfiBank): bigint =>
  sharesToAmount(bank.totalAssetShares, bank.assetShareValue)

/** The first account: its index and its third party's id are both 0. */
export const marginfiAccountAddress = (authority: string) =>
  derive(
    marginfi.program,
    'marginfi_account',
    key(marginfi.group),
    key(authority),
    new Uint8Array(2),
    new Uint8Array(2),
  )
/**
 * The vault's authority follows from the bank's address alone. Withdrawals name it, deposits
 * don't.
 */
const marginfiVaultAuthority = (bank: string) => derive(marginfi.program, 'liquidity_vault_auth', key(bank))

/**
 * The u16 is the account's index and must agree with the zero index in marginfiAccountAddress. The
 * single 0 byte after it says that the optional third party's id is absent.
 */
export const initMarginfiAccountIx = (owner: string) =>
  instruction(marginfi.program, anchorDiscriminator('marginfi_account_initialize_pda').u16(0).u8(0), [
    marginfi.group,
    writable(marginfiAccountAddress(owner)),
    signer(owner),
    payer(owner),
    SYSVARS.instructions,
    SYSTEM_PROGRAM_ID,
  ])

/**
 * Deposit and withdrawal begin with the same five accounts in this order, and each appends its own
 * vault accounts. The token account is the source in one and the destination in the other.
 */
const partiesOf = (bank: MarginfiBank, account: string, { owner, ata }: TokenAccount) => [
  bank.group,
  writable(account),
  signer(owner),
  writable(bank.address),
  writable(ata),
]

/**
 * The amount is in the token's smallest units, and the last 0 byte leaves an optional argument
 * out.
 */
export const marginfiDepositIx = (
  bank: MarginfiBank,
  account: string,
  source: TokenAccount,
  amount: bigint,
) =>
  instruction(marginfi.program, anchorDiscriminator('lending_account_deposit').u64(amount).u8(0), [
    ...partiesOf(bank, account, source),
    writable(bank.liquidityVault),
    TOKEN_PROGRAM_ID,
  ])

export function marginfiWithdrawIx(
  bank: MarginfiBank,
  { address, balances }: MarginfiAccount,
  destination: TokenAccount,
  amount: bigint,
  everything: boolean,
) {
  const data = anchorDiscriminator('lending_account_withdraw').u64(amount)
  // Each active balance adds its bank and then its oracle, so two balances add four accounts. A
  // bank that isn't listed stands in for its own oracle, which keeps the pairs aligned.
  const health = balances.flatMap(({ bankPk }) => [
    bankPk,
    MARGINFI_BANKS.find((listed) => listed.bank === bankPk)?.oracle ?? bankPk,
  ])
  // An optional flag follows the amount: 1, 1 means present and true, a single 0 means absent. The
  // amount is written in either case.
  return instruction(marginfi.program, everything ? data.u8(1).u8(1) : data.u8(0), [
    ...partiesOf(bank, address, destination),
    marginfiVaultAuthority(bank.address),
    writable(bank.liquidityVault),
    TOKEN_PROGRAM_ID,
    ...health,
  ])
}
