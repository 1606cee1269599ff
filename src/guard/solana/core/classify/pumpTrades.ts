// Trades on pump.fun's bonding curve and in PumpSwap's pools. Both carry two u64 behind the discriminator.

import { readU64 } from '#core/chains/solana/instructionData.ts'
import { associatedTokenAddress } from '#core/chains/solana/programAddress.ts'
import { isTokenProgram } from '#core/chains/solana/programIds.ts'
import { NATIVE, assetOf, ownerTokenAccounts } from '#guard/solana/core/guardOptions.ts'
import { refusal, sentence } from '#guard/solana/core/sentences.ts'
import type { StaticInstruction } from '#guard/solana/core/staticInstructions.ts'

import {
  IdlDecodeError,
  type ReadContext,
  SOL_DECIMALS,
  type SolanaDebit,
  accountAt,
  hasDiscriminator,
} from './classification.ts'

const BUY = [102, 6, 61, 18, 1, 218, 235, 234]
const SELL = [51, 230, 133, 164, 1, 127, 131, 173]
const BUY_EXACT_IN = {
  'pump.fun': [56, 252, 116, 8, 158, 223, 205, 95],
  PumpSwap: [198, 46, 21, 82, 180, 217, 232, 112],
}
const PUMP_TOKEN_DECIMALS = 6

type Venue = keyof typeof BUY_EXACT_IN

interface Trade {
  readonly isSell: boolean
  /** What is sold, or the most that a buy costs. */
  readonly amount: bigint
  readonly acceptsAnyPrice: boolean
}

export function readPumpFunTrade(instruction: StaticInstruction, context: ReadContext): SolanaDebit {
  const { owner } = context
  const { isSell, amount, acceptsAnyPrice } = readTrade(instruction.data, 'pump.fun')
  if (accountAt(instruction, 6, 'the trader') !== owner)
    throw new IdlDecodeError('a pump.fun trade not by the wallet')
  const mint = accountAt(instruction, 2, 'the mint')
  const tokenAccount = accountAt(instruction, 5, "the wallet's token account")
  if (!ownerTokenAccounts(owner, mint).includes(tokenAccount)) throw refusal('why.ataNotYours')
  if (acceptsAnyPrice) noMinimumOutput('pump.fun', context)
  const paid = isSell
    ? { mint, from: tokenAccount, decimals: PUMP_TOKEN_DECIMALS, label: sentence('debit.pumpSell') }
    : { mint: NATIVE, from: owner, decimals: SOL_DECIMALS, label: sentence('debit.pumpBuy') }
  return { ...paid, amount, exact: isSell, kind: 'trade' }
}

export function readPumpSwapTrade(instruction: StaticInstruction, context: ReadContext): SolanaDebit {
  const { owner } = context
  const { isSell, amount, acceptsAnyPrice } = readTrade(instruction.data, 'PumpSwap')
  if (accountAt(instruction, 1, 'the trader') !== owner)
    throw new IdlDecodeError('a PumpSwap trade not by the wallet')
  const side = (name: string, offset: number) => ({
    mint: accountAt(instruction, 3 + offset, `the ${name} mint`),
    account: accountAt(instruction, 5 + offset, `the wallet's ${name} account`),
    program: accountAt(instruction, 11 + offset, `the ${name} token program`),
  })
  const sides = [side('base', 0), side('quote', 1)] as const
  if (!sides.every(({ program }) => isTokenProgram(program)))
    throw new IdlDecodeError('a PumpSwap trade with an unknown token program')
  if (sides.some(({ mint, account, program }) => account !== associatedTokenAddress(owner, mint, program)))
    throw refusal('why.ataNotYours')
  if (acceptsAnyPrice) noMinimumOutput('PumpSwap', context)
  const { mint, account } = sides[isSell ? 0 : 1]
  const label = sentence(isSell ? 'debit.poolSell' : 'debit.poolBuy')
  return { mint: assetOf(mint), amount, exact: isSell, from: account, label, kind: 'trade' }
}

function readTrade(data: Uint8Array, venue: Venue): Trade {
  const kind = [BUY, SELL, BUY_EXACT_IN[venue]].find((one) => hasDiscriminator(data, one))
  if (!kind || data.length < 24) throw new IdlDecodeError(`a ${venue} instruction other than buy/sell`)
  const [first, second] = [readU64(data, 8), readU64(data, 16)]
  // A plain buy names its output and then the most it pays; the others name their input and then the least they get.
  return kind === BUY
    ? { isSell: false, amount: second, acceptsAnyPrice: false }
    : { isSell: kind === SELL, amount: first, acceptsAnyPrice: second === 0n }
}

function noMinimumOutput(venue: Venue, { input, warn }: ReadContext): void {
  if (input) throw refusal('why.noMinOut', { venue })
  warn(sentence('note.noMinOut', { venue }))
}
