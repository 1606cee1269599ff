import { activeChain } from '#chains/activeChain.ts'
import { type EarlierPayment, earlierPayment, keepWhileOpen } from '#chains/solana/openSolanaPayments.ts'
import { type OnProgress, type Outcome, unsent } from '#lib/outcome.ts'
import { UserError } from '#lib/UserError.ts'

import type { PumpTradeRequest } from './requestPumpTradeTx.ts'
import { curveT as t } from './texts.ts'

type Trade = Pick<PumpTradeRequest, 'action' | 'mint'>

const routeOf = (owner: string, { action, mint }: Trade) => `pump.fun ${owner} ${action} ${mint}`

/** What became of the same trade that a reload, a lock or another tab has left behind. */
export function earlierPumpTrade(owner: string, trade: Trade): Promise<EarlierPayment | undefined> {
  return earlierPayment(activeChain('solana'), routeOf(owner, trade))
}

/** Runs `send` with the trade written down, unless the same one can still land. */
export async function aloneWhileOpen(
  owner: string,
  trade: Trade,
  onProgress: OnProgress,
  send: (onProgress: OnProgress) => Promise<Outcome>,
): Promise<Outcome> {
  if ((await earlierPumpTrade(owner, trade)) === 'open')
    return unsent(new UserError(t('pump.earlierOpen'), { code: 'earlier-open' }))
  // The screen can't be left early, since the service fee is signed afterwards.
  return keepWhileOpen(
    routeOf(owner, trade),
    (progress) => onProgress({ ...progress, recorded: false }),
    send,
  )
}
