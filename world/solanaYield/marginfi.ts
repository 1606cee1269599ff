/*
 * Models a lending program with a SOL bank and a USDC bank. Setting it up writes the banks, pays
 * tokens to their vault authorities and registers the handlers; a separate function writes an
 * account that already has a loan. Deposits and withdrawals both start at `balanceOf`, which
 * checks the owner, finds the balance's slot and hands back `change`. They move the tokens first
 * and then book the shares through `change`, which keeps the account and the bank's total in step.
 */
import type { Address } from '@solana/kit'

import { bytesOf, derivedAddress, tokenAccountOf, WRAPPED_SOL } from '#world/solana/addresses.ts'
import type { SolanaEngine } from '#world/solana/engine.ts'
import type { Runtime } from '#world/solana/models.ts'

import {
  anchorProgram,
  dataOf,
  demand,
  demandAccounts,
  keyAt,
  open,
  transfer,
  uintAt,
  update,
  USDC,
  withFields,
} from './layouts.ts'

const PROGRAM = 'MFv2hWf31Z9kbCa1snEPYctwafyhdvnV7FZnsebVacA' as Address
const GROUP = '4qp6Fx6tnZkY5Wropq9wUYgtFxXKwE6viZxFHg3rdAG8' as Address
const SOL_BANK = 'CCKtUs6Cgwo4aaQUmBPmyoApH2gUDErxNZCAntD6LYGh' as Address
const USDC_BANK = '2s37akK2eyBbp8DZgCm7RtsaEz8eJP3Nxd4urLHQv7yB' as Address
const BANKS = [
  {
    address: SOL_BANK,
    oracle: '7UVimffxr9ow1uXYxsr4LHAcV58mLzhmwaeKvJ1pjLiE',
    mint: WRAPPED_SOL,
    decimals: 9,
    rate: 0.042,
  },
  {
    address: USDC_BANK,
    oracle: 'Dpw1EAVrSB1ibxiDQyTAW6Zip3J4Btk2x4SgApQCeFbX',
    mint: USDC,
    decimals: 6,
    rate: 0.051,
  },
]
/** A share is worth 1.25 base units; both numbers have 48 fraction bits. */
const SHARE_VALUE = 5n << 46n
const TOTAL_SHARES = 272
/**
 * Slots of 104 bytes, at 72, 176 and so on. Within a slot, byte 0 tells whether it is in use, the
 * bank's address starts at 1 and the deposited shares at 40.
 */
const BALANCES = Array.from({ length: 16 }, (_, slot) => 72 + 104 * slot)

const authorityOf = (bank: Address) => derivedAddress(PROGRAM, 'liquidity_vault_auth', bytesOf(bank))
/**
 * Rounds up because a withdrawal rounds down: one base unit is no whole number here, and rounding
 * it down would pay back 0. 5 SOL become 4,000,000,000 shares, times 2^48.
 */
const sharesFor = (amount: bigint) => ((amount << 96n) + SHARE_VALUE - 1n) / SHARE_VALUE

export async function addMarginfi(solana: SolanaEngine): Promise<void> {
  for (const { address, mint, decimals, rate } of BANKS) {
    await solana.pay(authorityOf(address), '50000', mint)
    // The total stands for the 50,000 tokens just paid in, which are 40,000 tokens' worth of
    // shares. The rate is stored as a fraction of 10 over 32 bits, so 0.042 becomes 18,038,863.
    const bank = withFields(Buffer.alloc(1864), {
      8: mint,
      41: GROUP,
      80: [SHARE_VALUE, 16],
      96: [SHARE_VALUE, 16],
      112: tokenAccountOf(authorityOf(address), mint),
      [TOTAL_SHARES]: [sharesFor(50_000n * 10n ** BigInt(decimals)), 16],
      608: [1, 1],
      1380: [Math.round((rate / 10) * 0xffff_ffff), 4],
    })
    solana.setAccount(address, PROGRAM, bank)
  }
  solana.addModel(PROGRAM, program)
}

/** 50 USDC borrowed against 5 SOL, in an account from marginfi's own app. */
export function openMarginfiLoan({ setAccount }: SolanaEngine, owner: Address): void {
  const account = withFields(Buffer.alloc(2312), {
    8: GROUP,
    40: owner,
    72: [1, 1],
    73: SOL_BANK,
    112: [sharesFor(5_000_000_000n), 16],
    176: [1, 1],
    177: USDC_BANK,
    232: [sharesFor(50_000_000n), 16],
  })
  // The seed differs from the one used by the initialize handler, so an owner can have both
  // accounts.
  setAccount(derivedAddress(PROGRAM, 'older', bytesOf(owner)), PROGRAM, account)
}

const program = anchorProgram({
  marginfi_account_initialize_pda: (runtime) => {
    const owner = runtime.signer(2)
    const address = derivedAddress(
      PROGRAM,
      'marginfi_account',
      bytesOf(GROUP),
      bytesOf(owner),
      new Uint8Array(4),
    )
    open(runtime, PROGRAM, runtime.signer(3), address, 2312)
    update(runtime, address, { 8: GROUP, 40: owner })
  },
  lending_account_deposit: (runtime, args) => {
    const { vault, change } = balanceOf(runtime)
    demandAccounts(runtime, { 5: vault })
    transfer(runtime, [runtime.account(4), vault, runtime.signer(2)], uintAt(args, 0))
    change(sharesFor(uintAt(args, 0)))
  },
  lending_account_withdraw: (runtime, args) => {
    const { vault, shares, banks, change } = balanceOf(runtime)
    const authority = authorityOf(runtime.account(3))
    // Both bytes behind the amount must be 1; the amount itself is then ignored.
    const isAll = args[8] === 1 && args[9] === 1
    // An emptied balance is closed before the check.
    const checked = isAll ? banks.filter((bank) => bank !== runtime.account(3)) : banks
    // From position 8 on, each remaining bank is followed by its oracle, in slot order. With the
    // loan above, a partial SOL withdrawal needs four such accounts, and a full one only the USDC
    // pair.
    const health = checked.flatMap((bank) => [
      bank,
      BANKS.find(({ address }) => address === bank)?.oracle ?? '',
    ])
    demandAccounts(runtime, {
      5: authority,
      6: vault,
      ...Object.fromEntries(health.map((one, at) => [8 + at, one])),
    })
    const taken = isAll ? shares : sharesFor(uintAt(args, 0))
    demand(taken <= shares, 'Operation is withdraw-only')
    transfer(runtime, [vault, runtime.account(4), authority], (taken * SHARE_VALUE) >> 96n, true)
    change(-taken)
  },
})

/** The signer's balance in the instruction's bank. */
function balanceOf(runtime: Runtime) {
  const [address, bank] = [runtime.account(1), runtime.account(3)]
  const account = dataOf(runtime, address)
  // The length comes first, since no address can be decoded from an empty account.
  demand(account.length > 0 && keyAt(account, 40) === runtime.signer(2), 'Unauthorized')
  const active = BALANCES.filter((start) => account[start] === 1)
  // A bank keeps the slot it has; a new one takes the first free slot, where `change` has left
  // zero shares if it was used before.
  const slot =
    active.find((start) => keyAt(account, start + 1) === bank) ??
    BALANCES.find((start) => account[start] === 0) ??
    0
  const shares = uintAt(account, slot + 40, 16)
  return {
    shares,
    vault: keyAt(dataOf(runtime, bank), 112),
    banks: active.map((start) => keyAt(account, start + 1)),
    // Adds to the shares read above, so it is good for one call per `balanceOf`. At zero the slot
    // is marked free, and its bank drops out of later withdrawal checks.
    change: (by: bigint) => {
      update(runtime, address, {
        [slot]: [shares + by > 0n ? 1 : 0, 1],
        [slot + 1]: bank,
        [slot + 40]: [shares + by, 16],
      })
      update(runtime, bank, { [TOTAL_SHARES]: [uintAt(dataOf(runtime, bank), TOTAL_SHARES, 16) + by, 16] })
    },
  }
}
