import { TRANSACTION_TEXTS } from '#app/i18n/transactionTexts.ts'
import { assetKey, isChainNative } from '#core/chains/nativeToken.ts'
import { guardOptionsForInput } from '#guard/solana/core/guardOptions.ts'
import { signGuardedSolanaTx } from '#guard/solana/signGuardedSolanaTx.ts'
import type { GuardVerdict } from '#guard/solana/verifySolanaMessageForSigning.ts'
import type { Outcome } from '#lib/outcome.ts'
import { routeRefusal } from '#swap/core/refusals.ts'
import { isSameChain, paysSender } from '#swap/core/requestShape.ts'
import type { RouteRequest } from '#swap/core/route.ts'
import { SWAP_LABEL } from '#swap/core/routeRun.ts'
import { solanaTransactionOf } from '#swap/routing/solanaRoute.ts'

import type { Attempt } from './attempt.ts'
import { refusedRoute } from './localizeRouteRefusal.ts'

/** Rent for the token accounts that a route opens, which comes out of the SOL that it pays. */
const RENT_ALLOWANCE = 5_000_000n

export function runSolanaRoute({ order, quote, log, minOut, via }: Attempt): Promise<Outcome> {
  const { account, keyring, request, timeoutMs } = order
  const { chain } = log
  const input = { mint: request.fromToken, amountRaw: request.amountRaw }
  return log.send(SWAP_LABEL + via, async (onProgress, note) =>
    signGuardedSolanaTx({
      chain,
      account,
      keyring,
      transaction: (await solanaTransactionOf(chain, quote)) ?? '',
      guard: guardOptionsForInput(account.solanaAddress, input),
      onVerified: (verdict) => {
        if (paysLess(verdict, request, minOut)) throw refusedRoute(routeRefusal('paysLess'))
        if (!verdict.simulated) note(verdict.notes[0] ?? TRANSACTION_TEXTS.en['leg.note.notSimulated'])
      },
      timeoutMs,
      onProgress,
    }),
  )
}

/** The guard caps what leaves; a route could stay within that and keep the money. A simulation shows only our own side. */
function paysLess({ inspection, classification }: GuardVerdict, request: RouteRequest, minOut: bigint) {
  if (!inspection || !isSameChain(request) || !paysSender(request)) return false
  const wanted = assetKey('solana', request.toToken)
  const tokens = inspection.tokenChanges
    .filter(({ mint, closed }) => !closed && assetKey('solana', mint) === wanted)
    .reduce((sum, { before, after }) => sum + after - before, 0n)
  if (!isChainNative({ chainId: 'solana', token: request.toToken })) return tokens < minOut
  const networkFee = classification.debits.find(({ kind }) => kind === 'fee')?.amount ?? 0n
  return tokens + inspection.solDelta - inspection.closedLamports + networkFee + RENT_ALLOWANCE < minOut
}
