import { TRANSACTION_TEXTS } from '#app/i18n/transactionTexts.ts'
import { keepOnce } from '#chains/once.ts'
import { keepPayment } from '#chains/payments.ts'
import { withDeal } from '#chains/withDeal.ts'
import { guardOptionsForInput } from '#guard/solana/core/guardOptions.ts'
import { signGuardedSolanaTx } from '#guard/solana/signGuardedSolanaTx.ts'
import type { OnProgress, Outcome } from '#lib/outcome.ts'
import { routeRefusal } from '#swap/core/refusals.ts'
import { SWAP_LABEL } from '#swap/core/routeRun.ts'
import { solanaDealReader, solanaTerms } from './solanaDeal.ts'
import { solanaTransactionOf } from '#swap/routing/solanaRoute.ts'

import { type Attempt, paidOver } from './attempt.ts'
import { refusedRoute } from './localizeRouteRefusal.ts'
import { paysLess } from './paysLess.ts'

export function runSolanaRoute(attempt: Attempt): Promise<Outcome> {
  const { order, quote, log, minOut, via } = attempt
  const { account, keyring, request, timeoutMs } = order
  const { chain } = log
  const input = { mint: request.fromToken, amountRaw: request.amountRaw }
  const terms = solanaTerms(request, minOut)
  const readDeal = solanaDealReader(chain, account.solanaAddress, terms)
  const { once, ...paid } = paidOver(attempt)
  const payer = { network: chain.id, accountId: account.id, payer: account.solanaAddress }
  const payment = { ...paid, ...payer, job: order.job }
  log.plan(SWAP_LABEL + via)
  return log.send(async (told, note) => {
    const transaction = (await solanaTransactionOf(chain, quote)) ?? ''
    const send = (onProgress: OnProgress) =>
      signGuardedSolanaTx({
        chain,
        account,
        keyring,
        transaction,
        guard: guardOptionsForInput(account.solanaAddress, input),
        onVerified: (verdict) => {
          if (paysLess(verdict, request, minOut)) throw refusedRoute(routeRefusal('paysLess'))
          if (!verdict.simulated) note(verdict.notes[0] ?? TRANSACTION_TEXTS.en['leg.note.notSimulated'])
        },
        timeoutMs,
        onProgress,
      })
    const outcome = await (once
      ? keepOnce(chain, { ...payment, once }, told, send)
      : keepPayment(payment, told, send))
    return withDeal(outcome, readDeal)
  })
}
