import { readTokenBalance } from '#chains/evm/tokenReads.ts'
import { type Outcome, withFate } from '#lib/outcome.ts'
import { isUserError, UserError } from '#lib/UserError.ts'
import { readSolanaBalances } from '#portfolio/balances/readSolanaBalances.ts'
import { routingT } from '#swap/routing/texts.ts'

import type { Attempt } from './attempt.ts'

/**
 * After a route has failed, screens say that the money is still there. A contract may have taken what it was approved
 * for, or another tab has spent it: then the outcome says so.
 */
export async function unlessMoneyLeft(attempt: Attempt, outcome: Outcome): Promise<Outcome> {
  if (outcome.is === 'done' || outcome.is === 'unsure') return outcome
  const { error } = outcome
  // These tell of the payment that took it.
  if (isUserError(error, 'earlier-landed') || isUserError(error, 'earlier-open')) return outcome
  const { request, paid, mostFee = 0n } = attempt.order
  const held = await heldOf(attempt).catch(() => undefined)
  const fee = request.fromToken === 'native' ? mostFee : 0n
  if (held === undefined || held + fee >= request.amountRaw) return outcome
  const { symbol } = paid.coin
  const left = new UserError(routingT('leg.moneyLeft', { symbol }), { code: 'money-left', cause: error })
  return { ...outcome, error: withFate(left, outcome.is) }
}

async function heldOf({ order: { request }, log: { chain } }: Attempt): Promise<bigint | undefined> {
  const { fromAddress: owner, fromToken: address } = request
  if (chain.kind === 'evm') return readTokenBalance(chain, owner, address)
  const coin = { chainId: chain.id, address, symbol: '', decimals: 0 }
  const held = await readSolanaBalances(chain, owner, [coin])
  const reading = held.find(({ token }) => token.address === address)
  return reading ? (reading.raw ?? undefined) : 0n
}
