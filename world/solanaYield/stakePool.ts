/*
 * Models a stake pool that swaps SOL for pool tokens and back. The pool account holds two
 * counters, total lamports and token supply, whose ratio is the price. Each instruction reads
 * both, lets `deposit` or `withdraw` move the funds, and adds the signed changes that these
 * return. SOL waits in a reserve account, which limits what can be withdrawn.
 */
import { getTransferSolInstruction } from '@solana-program/system'
import { getBurnInstruction, getMintToInstruction, TOKEN_PROGRAM_ADDRESS } from '@solana-program/token'
import { createNoopSigner, lamports, type Address } from '@solana/kit'

import { bytesOf, derivedAddress, tokenAccountOf } from '#world/solana/addresses.ts'
import type { SolanaEngine } from '#world/solana/engine.ts'
import type { Runtime } from '#world/solana/models.ts'

import { dataOf, demand, demandAccounts, transfer, uintAt, update, withFields } from './layouts.ts'

const PROGRAM = 'SPoo1Ku8WFXoNDMHPsrGSTSG1Y47rzgn41SLUNakuHy' as Address
const POOL = 'Jito4APyf642JPZPx3hGc6WWJ8zPKtRbRs4P815Awbb' as Address
const MINT = 'J1toso1uCk3RLmjorhTtrVwY9HJ7X8V9yYac6Y7kGCPn' as Address
const AUTHORITY = derivedAddress(PROGRAM, bytesOf(POOL), 'withdraw')
const RESERVE = derivedAddress(PROGRAM, 'reserve')
const FEE_ACCOUNT = tokenAccountOf(AUTHORITY, MINT)
const [TOTAL, SUPPLY] = [258, 266]
const [DEPOSIT_SOL, WITHDRAW_SOL] = [14, 16]
const SOL = 1_000_000_000n

/** One JitoSOL is 1.25 SOL; 500 SOL can be withdrawn at once, for 0.1 %. */
export async function addStakePool(solana: SolanaEngine): Promise<void> {
  // The fee at the end is 1 / 1000, denominator first. `withdraw` has its own divisor of 1000, so
  // the two must change together.
  const pool = withFields(Buffer.alloc(611), {
    0: [1, 1],
    130: RESERVE,
    162: MINT,
    194: FEE_ACCOUNT,
    226: TOKEN_PROGRAM_ADDRESS,
    [TOTAL]: [1_250_000n * SOL, 8],
    [SUPPLY]: [1_000_000n * SOL, 8],
    // A preferred validator, which moves all later fields by 32 bytes.
    347: [1, 1],
    348: RESERVE,
    434: [1000, 8],
    442: [1, 8],
  })
  solana.setAccount(POOL, PROGRAM, pool)
  solana.setAccount(RESERVE, PROGRAM, new Uint8Array(200), 500n * SOL)
  await solana.pay(AUTHORITY, '0', MINT)
  solana.addModel(PROGRAM, ({ data = new Uint8Array() }, runtime) => {
    // The first byte selects the instruction and the amount follows it. Empty data reads as amount
    // 0 and is then refused for its missing selector.
    const amount = uintAt(Buffer.from(data), 1)
    demand(data[0] === DEPOSIT_SOL || data[0] === WITHDRAW_SOL, 'Unknown instruction')
    demandAccounts(runtime, { 0: POOL, 1: AUTHORITY, 7: MINT })
    const state = dataOf(runtime, POOL)
    const [total, supply] = [uintAt(state, TOTAL), uintAt(state, SUPPLY)]
    // Multiplying before dividing keeps the precision, and the result rounds down in the pool's
    // favour. At the opening price, 5 SOL mint 5,000,000,000 * 1,000,000 / 1,250,000 =
    // 4,000,000,000 units, or 4 tokens.
    const [paid, minted] =
      data[0] === DEPOSIT_SOL
        ? deposit(runtime, amount, (amount * supply) / total, solana.faucet.address)
        : withdraw(runtime, amount, (burnt) => (burnt * total) / supply)
    update(runtime, POOL, { [TOTAL]: [total + paid, 8], [SUPPLY]: [supply + minted, 8] })
  })
}

/** The mint stays the faucet's, so that the world can give JitoSOL away; the model signs in its place. */
function deposit(runtime: Runtime, amount: bigint, minted: bigint, faucet: Address) {
  const { account, signer, call } = runtime
  demandAccounts(runtime, { 2: RESERVE, 5: FEE_ACCOUNT })
  call(getTransferSolInstruction({ source: createNoopSigner(signer(3)), destination: RESERVE, amount }))
  call(
    getMintToInstruction({
      mint: MINT,
      token: account(4),
      mintAuthority: createNoopSigner(faucet),
      amount: minted,
    }),
    [faucet],
  )
  return [amount, minted] as const
}

function withdraw(runtime: Runtime, amount: bigint, worth: (poolTokens: bigint) => bigint) {
  const { account, signer, call, read, write } = runtime
  demandAccounts(runtime, { 4: RESERVE, 6: FEE_ACCOUNT })
  // The fee is paid in pool tokens and only the rest is burnt. For 10 tokens the fee is 0.01, and
  // the other 9.99 pay 12.4875 SOL. Below 1000 units the fee rounds down to 0.
  const fee = amount / 1000n
  const paid = worth(amount - fee)
  // Strictly less, so a withdrawal can't empty the reserve. It is checked before any token moves.
  demand(paid < read(RESERVE).lamports, 'Too much SOL withdrawn from the stake pool’s reserve account')
  transfer(runtime, [account(3), FEE_ACCOUNT, signer(2)], fee)
  call(
    getBurnInstruction({
      account: account(3),
      mint: MINT,
      authority: createNoopSigner(signer(2)),
      amount: amount - fee,
    }),
  )
  // The reserve belongs to the pool's program, and the system program debits only accounts of its
  // own, so the lamports are moved by hand. Both writes use the same `paid`, which keeps their sum
  // unchanged.
  write({ ...read(RESERVE), lamports: lamports(read(RESERVE).lamports - paid) })
  write({ ...read(account(5)), lamports: lamports(read(account(5)).lamports + paid) })
  // Only the burnt part leaves the supply; the fee tokens still exist.
  return [-paid, fee - amount] as const
}
