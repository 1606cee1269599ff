// pump.fun's bonding-curve program, in the instruction and account layouts of its published interface.

import {
  AccountRole,
  createNoopSigner,
  getBooleanCodec,
  getStructCodec,
  getU64Codec,
  lamports,
  type Address,
  type EncodedAccount,
  type Instruction,
} from '@solana/kit'
import { getTransferSolInstruction, SYSTEM_PROGRAM_ADDRESS } from '@solana-program/system'
import { getTransferInstruction, TOKEN_PROGRAM_ADDRESS } from '@solana-program/token'

import { bytesOf, derivedAddress, tokenAccountOf } from '#world/solana/addresses.ts'
import { ProgramError, type Model } from '#world/solana/models.ts'

export const PUMP_PROGRAM = '6EF8rrecthR5Dkzon8Nwu78hRvfCKubJ14M5uBEwF6P' as Address
export const FEE_RECIPIENT = derivedAddress(PUMP_PROGRAM, 'fees')
/**
 * Basis points: 100 of 10,000 is 1%.
 */
const FEE_BPS = 100n

const u64 = getU64Codec()
/** Anchor's discriminators, read as one number. */
const BUY = u64.decode(Uint8Array.of(102, 6, 61, 18, 1, 218, 235, 234))
const SELL = u64.decode(Uint8Array.of(51, 230, 133, 164, 1, 127, 131, 173))

/** `limit` is the most that a buy costs and the least that a sell pays, fee included. */
const TRADE = getStructCodec([
  ['kind', u64],
  ['coins', u64],
  ['limit', u64],
])

/**
 * The order of the fields is the byte layout of the account: six numbers of 8 bytes and a flag.
 */
export const CURVE = getStructCodec([
  ['discriminator', u64],
  ['virtualCoins', u64],
  ['virtualSol', u64],
  ['realCoins', u64],
  ['realSol', u64],
  ['supply', u64],
  ['complete', getBooleanCodec()],
])
export type Curve = ReturnType<typeof CURVE.decode>

/**
 * Coins have six decimals and SOL nine, so this is 793.1 million coins for sale out of a supply of
 * a billion. The 30 virtual SOL only set the starting price; nobody has paid them in.
 */
export const NEW_CURVE: Curve = {
  discriminator: u64.decode(Uint8Array.of(23, 183, 248, 55, 96, 216, 172, 96)),
  virtualCoins: 1_073_000_000_000_000n,
  virtualSol: 30_000_000_000n,
  realCoins: 793_100_000_000_000n,
  realSol: 0n,
  supply: 1_000_000_000_000_000n,
  complete: false,
}

export const curveAddress = (mint: Address): Address =>
  derivedAddress(PUMP_PROGRAM, 'bonding-curve', bytesOf(mint))

/**
 * An account of another owner gives undefined, so callers need no check of their own before
 * decoding.
 */
export const readCurve = (account: EncodedAccount): Curve | undefined =>
  account.programAddress === PUMP_PROGRAM ? CURVE.decode(account.data) : undefined

/**
 * Rounds down: a billion lamports cost 10 million, 99 cost nothing.
 */
export const feeOn = (sol: bigint): bigint => (sol * FEE_BPS) / 10_000n

/**
 * Keeps the product of the virtual reserves constant and rounds down in the curve's favour. With
 * 30 SOL units against 100 coins, selling 10 pays 300 / 110 = 2.
 */
export const proceedsOf = ({ virtualSol, virtualCoins }: Curve, coins: bigint): bigint =>
  (virtualSol * coins) / (virtualCoins + coins)

/**
 * The added lamport makes up for rounding down. With 30 against 100, buying 10 costs 300 / 90 = 3,
 * plus 1. `coins` must stay below the virtual coins, or the divisor reaches zero.
 */
export const costOf = ({ virtualSol, virtualCoins }: Curve, coins: bigint): bigint =>
  (virtualSol * coins) / (virtualCoins - coins) + 1n

/** What a budget buys, fee included. */
export function coinsFor({ virtualSol, virtualCoins, realCoins }: Curve, budget: bigint): bigint {
  // Takes out the fee and the lamport that `costOf` adds. A budget of 1,010,000 leaves 999,999, so
  // the cost is at most 1,000,000 and with its fee of 10,000 stays within the budget.
  const net = (budget * 10_000n) / (10_000n + FEE_BPS) - 1n
  const coins = (virtualCoins * net) / (virtualSol + net)
  return coins < realCoins ? coins : realCoins
}

/**
 * `pumpProgram` reads these accounts by position: 2 is the mint, 3 the curve, 4 its token account,
 * 5 the user's, 6 the user. Moving one breaks the program.
 */
export function tradeInstruction(
  action: 'buy' | 'sell',
  trade: { user: Address; mint: Address; coins: bigint; limit: bigint },
): Instruction {
  const { user, mint, coins, limit } = trade
  const curve = curveAddress(mint)
  const readonly = (address: Address) => ({ address, role: AccountRole.READONLY })
  const writable = (address: Address) => ({ address, role: AccountRole.WRITABLE })
  return {
    programAddress: PUMP_PROGRAM,
    data: TRADE.encode({ kind: action === 'buy' ? BUY : SELL, coins, limit }),
    accounts: [
      readonly(derivedAddress(PUMP_PROGRAM, 'global')),
      writable(FEE_RECIPIENT),
      readonly(mint),
      writable(curve),
      writable(tokenAccountOf(curve, mint)),
      writable(tokenAccountOf(user, mint)),
      { address: user, role: AccountRole.WRITABLE_SIGNER },
      readonly(SYSTEM_PROGRAM_ADDRESS),
      readonly(TOKEN_PROGRAM_ADDRESS),
    ],
  }
}

export const pumpProgram: Model = ({ data = new Uint8Array() }, { account, signer, read, write, call }) => {
  // Data that is too short gets kind 0, which the next check refuses, instead of failing in the
  // decoder.
  const { kind, coins, limit } =
    data.length >= TRADE.fixedSize ? TRADE.decode(data) : { kind: 0n, coins: 0n, limit: 0n }
  if (kind !== BUY && kind !== SELL) throw new ProgramError('InvalidInstructionData')
  const [mint, at, vault, held, user] = [account(2), account(3), account(4), account(5), signer(6)]
  const curve = readCurve(read(at))
  // Both addresses are derived again from the mint, so a caller can't pair one coin's curve with
  // another coin's tokens.
  if (!curve || at !== curveAddress(mint) || vault !== tokenAccountOf(at, mint))
    throw new ProgramError(6004, 'The mint does not match the bonding curve.')
  if (curve.complete) throw new ProgramError(6005, 'The bonding curve has completed and liquidity migrated.')

  // The curve signs as owner of its token account, which a buy needs; in a sell the authority is
  // the user, who signed the transaction.
  const moveCoins = (source: Address, destination: Address, owner: Address) =>
    call(getTransferInstruction({ source, destination, authority: createNoopSigner(owner), amount: coins }), [
      at,
    ])
  // Writes the balance directly, and a negative amount takes away. The system program can't move
  // SOL out of the curve account, since that belongs to this program.
  const credit = (address: Address, amount: bigint) =>
    write({ ...read(address), lamports: lamports(read(address).lamports + amount) })
  // Real and virtual reserves move by the same amounts, so their gaps stay constant. The account
  // is read afresh here to keep the balance that the trade has just changed. Selling the last real
  // coin completes the curve.
  const settle = (solIn: bigint, coinsIn: bigint) => {
    const realCoins = curve.realCoins + coinsIn
    const virtual = { virtualSol: curve.virtualSol + solIn, virtualCoins: curve.virtualCoins + coinsIn }
    const next = {
      ...curve,
      ...virtual,
      realCoins,
      realSol: curve.realSol + solIn,
      complete: realCoins === 0n,
    }
    write({ ...read(at), data: new Uint8Array(CURVE.encode(next)) })
  }

  if (kind === BUY) {
    // Comes before `costOf`, since real coins are always fewer than virtual ones and this keeps
    // its divisor positive.
    if (coins > curve.realCoins) throw new ProgramError(6021, 'Not enough tokens to buy.')
    const sol = costOf(curve, coins)
    if (sol + feeOn(sol) > limit) throw new ProgramError(6002, 'slippage: Too much SOL required.')
    const source = createNoopSigner(user)
    call(getTransferSolInstruction({ source, destination: at, amount: sol }))
    call(getTransferSolInstruction({ source, destination: FEE_RECIPIENT, amount: feeOn(sol) }))
    moveCoins(vault, held, at)
    return settle(sol, -coins)
  }
  const sol = proceedsOf(curve, coins)
  if (sol - feeOn(sol) < limit) throw new ProgramError(6003, 'slippage: Too little SOL received.')
  // The virtual reserve can price a sale higher than what buyers have paid in; only the real SOL
  // can be paid out.
  if (sol > curve.realSol) throw new ProgramError('InsufficientFunds')
  moveCoins(held, vault, user)
  // The three credits add up to zero: of 1,000,050 lamports the user gets 990,050 and the fee
  // account 10,000.
  credit(at, -sol)
  credit(user, sol - feeOn(sol))
  credit(FEE_RECIPIENT, feeOn(sol))
  settle(-sol, coins)
}
