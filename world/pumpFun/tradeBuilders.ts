// The two services that build unsigned trades on pump.fun's curves.

import {
  createNoopSigner,
  getTransactionEncoder,
  isAddress,
  type Address,
  type Instruction,
} from '@solana/kit'
import { getCreateAssociatedTokenIdempotentInstruction } from '@solana-program/token'
import { parseUnits } from 'viem'

import type { Service } from '#world/service.ts'
import { tokenAccountOf } from '#world/solana/addresses.ts'
import type { SolanaEngine } from '#world/solana/engine.ts'
import { readAccount } from '#world/solana/models.ts'
import { transactionOf } from '#world/solana/transactionOf.ts'
import { coinsFor, curveAddress, feeOn, proceedsOf, readCurve, tradeInstruction } from './program.ts'

export interface Trade {
  action: 'buy' | 'sell'
  user: Address
  mint: Address
  /** Lamports for a buy, the coin's base units for a sell. */
  amount: bigint
  slippageBps: bigint
}

/** Changes what both builders put into their transactions. */
export type Tamper = (instructions: Instruction[], trade: Trade) => Instruction[]

/** Nothing for a mint without an open curve. */
export function tradeInstructions({ ledger }: SolanaEngine, trade: Trade): Instruction[] | undefined {
  const { action, user, mint, amount, slippageBps } = trade
  const curve = isAddress(mint) ? readCurve(readAccount(ledger.svm, curveAddress(mint))) : undefined
  if (!curve || curve.complete) return undefined
  if (action === 'sell') {
    const sol = proceedsOf(curve, amount)
    const limit = ((sol - feeOn(sol)) * (10_000n - slippageBps)) / 10_000n
    return [tradeInstruction('sell', { user, mint, coins: amount, limit })]
  }
  const ata = tokenAccountOf(user, mint)
  const limit = (amount * (10_000n + slippageBps)) / 10_000n
  return [
    getCreateAssociatedTokenIdempotentInstruction({ payer: createNoopSigner(user), ata, owner: user, mint }),
    tradeInstruction('buy', { user, mint, coins: coinsFor(curve, amount), limit }),
  ]
}

export function tradeBuilders(
  solana: () => Promise<SolanaEngine>,
  tamper: Tamper,
): { portal: Service; fallback: Service } {
  const build = async (trade: Trade): Promise<Buffer | undefined> => {
    const engine = await solana()
    const instructions = tradeInstructions(engine, trade)
    if (!instructions) return undefined
    const lifetime = engine.ledger.blockhash(true)
    const transaction = transactionOf(trade.user, tamper(instructions, trade), lifetime)
    return Buffer.from(getTransactionEncoder().encode(transaction))
  }
  return {
    portal: async ({ path, body }) => {
      if (path !== '/api/trade-local') return undefined
      const asked = JSON.parse(body) as Pick<Trade, 'action' | 'mint'> & Record<string, unknown>
      const { action, mint } = asked
      const isInSol = asked['denominatedInSol'] === 'true'
      const amount = parseUnits(String(asked['amount']), isInSol ? 9 : 6)
      const slippageBps = BigInt(Number(asked['slippage']) * 100)
      const user = asked['publicKey'] as Address
      const wire =
        isInSol === (action === 'buy') && (await build({ action, user, mint, amount, slippageBps }))
      return wire ? new Response(new Uint8Array(wire)) : new Response('Bad Request', { status: 400 })
    },
    fallback: async ({ path, body }) => {
      if (path !== '/pump-fun/swap') return undefined
      const {
        wallet,
        type,
        mint,
        inAmount = '',
        slippageBps = '',
      } = JSON.parse(body) as Record<string, string>
      const wire = await build({
        action: type === 'BUY' ? 'buy' : 'sell',
        user: wallet as Address,
        mint: mint as Address,
        amount: BigInt(inAmount),
        slippageBps: BigInt(slippageBps),
      })
      return wire
        ? Response.json({ tx: wire.toString('base64') })
        : Response.json({ error: 'Bonding curve not found' }, { status: 400 })
    },
  }
}
