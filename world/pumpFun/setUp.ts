/*
 * Builds a launchpad on the simulated Solana. Two coins get a fresh curve each, holding the whole
 * supply, and one of them is bought into at once. The coin API reads the curve account at each
 * request, so its answers follow the trades. Trades come from the builder services or from `buy`,
 * which spends the faucet's SOL.
 */
import type { Address } from '@solana/kit'
import { SYSTEM_PROGRAM_ADDRESS } from '@solana-program/system'
import { formatUnits, parseUnits } from 'viem'

import { DAY } from '#world/clock.ts'
import type { Ground } from '#world/ground.ts'
import { derivedAddress } from '#world/solana/addresses.ts'
import type { SolanaEngine } from '#world/solana/engine.ts'
import { MINTS } from '#world/solana/mints.ts'
import { readAccount } from '#world/solana/models.ts'
import {
  CURVE,
  curveAddress,
  FEE_RECIPIENT,
  NEW_CURVE,
  PUMP_PROGRAM,
  pumpProgram,
  readCurve,
} from './program.ts'
import { type Tamper, tradeBuilders, tradeInstructions } from './tradeBuilders.ts'

export interface PumpFun {
  /** EMBER has taken in 30 SOL; SPARK was launched a moment ago. */
  mints: Readonly<Record<'EMBER' | 'SPARK', Address>>
  /** Somebody else buys for this much SOL. 100 complete any curve. */
  buy: (mint: Address, sol: string) => Promise<unknown>
  /** From now on the trade builders cheat. */
  tamper: (tamper: Tamper) => void
}

const EMBER = MINTS.find(({ symbol }) => symbol === 'EMBER')?.address as Address
const SPARK = derivedAddress(PUMP_PROGRAM, 'SPARK')
const COINS = [
  { mint: EMBER, name: 'Ember', symbol: 'EMBER', ageMs: DAY / 2, twitter: 'https://x.com/ember' },
  { mint: SPARK, name: 'First Spark', symbol: 'SPARK', ageMs: 0, twitter: null },
]

/** Solana's launchpad: the curve program, its coin API and two trade builders. A complete curve gets no pool here. */
export function setUp({ onSolana, solana, service, market }: Ground): PumpFun {
  // Taken once, so that a coin's creation time stays put while the clock moves on.
  const startedAt = market.now()
  onSolana(async (engine) => {
    engine.addModel(PUMP_PROGRAM, pumpProgram)
    engine.addMint(SPARK, 6)
    engine.setAccount(FEE_RECIPIENT, SYSTEM_PROGRAM_ADDRESS, new Uint8Array())
    for (const { mint } of COINS) {
      engine.setAccount(curveAddress(mint), PUMP_PROGRAM, CURVE.encode(NEW_CURVE))
      // The curve holds the full billion coins, though only 793.1 million of them are for sale.
      await engine.pay(curveAddress(mint), formatUnits(NEW_CURVE.supply, 6), mint)
    }
    // The budget includes the 1% fee, so about 30 SOL reach the curve. That doubles the virtual
    // SOL from 30 to 60 and halves the virtual coins, which makes the price four times as high.
    await buy(engine, EMBER, '30.3')
  })

  service('pumpfun', async ({ path }) => {
    const coin = COINS.find(({ mint }) => path === `/coins-v2/${mint}`)
    const curve = coin && readCurve(readAccount((await solana()).ledger.svm, curveAddress(coin.mint)))
    if (!coin || !curve) return undefined
    const { ageMs, ...listed } = coin
    // Supply times price, in SOL. Multiplying before dividing keeps the loss below one lamport; a
    // new curve gives 30 / 1.073, about 27.96 SOL.
    const capSol = Number((curve.supply * curve.virtualSol) / curve.virtualCoins) / 1e9
    return Response.json({
      ...listed,
      image_uri: '',
      complete: curve.complete,
      raydium_pool: null,
      created_timestamp: startedAt - ageMs,
      total_supply: Number(curve.supply),
      usd_market_cap: capSol * (market.usd('SOL') ?? 0),
      virtual_sol_reserves: Number(curve.virtualSol),
      virtual_token_reserves: Number(curve.virtualCoins),
      real_sol_reserves: Number(curve.realSol),
      real_token_reserves: Number(curve.realCoins),
    })
  })

  // The builders get a closure that looks up `tamper` at each call. Passing the variable itself
  // would fix them to this harmless default.
  let tamper: Tamper = (instructions) => instructions
  const { portal, fallback } = tradeBuilders(solana, (...built) => tamper(...built))
  service('pumpportal', portal)
  service('pump-fallback', fallback)
  return {
    mints: { EMBER, SPARK },
    buy: async (mint, sol) => buy(await solana(), mint, sol),
    tamper: (cheat) => void (tamper = cheat),
  }
}

/**
 * Builds the instructions directly and so bypasses `tamper`. The slippage can be zero because they
 * are sent at once.
 */
function buy(engine: SolanaEngine, mint: Address, sol: string): Promise<string> {
  const { faucet } = engine
  const trade = {
    action: 'buy',
    user: faucet.address,
    mint,
    amount: parseUnits(sol, 9),
    slippageBps: 0n,
  } as const
  // Wherever the faucet's address stands, its signer is attached, so that `send` can sign for it.
  // If no instructions could be built, the list is empty.
  const signed = (tradeInstructions(engine, trade) ?? []).map((instruction) => ({
    ...instruction,
    accounts: (instruction.accounts ?? []).map((one) =>
      one.address === faucet.address ? { ...one, signer: faucet } : one,
    ),
  }))
  return engine.send(signed)
}
