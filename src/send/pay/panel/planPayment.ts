import { getAddress } from 'viem'

import { Declined } from '#app/ui/flow/flow.ts'
import { tokenTransfer } from '#chains/evm/prepareEvmTransfer.ts'
import type { PaidOut } from '#chains/payments.ts'
import { keyring } from '#keyring/client/keyring.ts'
import type { WalletAccount } from '#keyring/core/walletAccount.ts'
import type { OnProgress } from '#lib/outcome.ts'
import { isDirect, type PayoutTarget } from '#send/pay/core/payoutTargets.ts'
import { type PaySummary, paySummary } from '#send/pay/core/paySummary.ts'
import { AUSD } from '#send/pay/core/payTokens.ts'
import { type MonadPayer, type MonadPayment, payCallsOnMonad } from '#send/pay/payCallsOnMonad.ts'
import type { RouteQuote, RouteRequest } from '#swap/core/route.ts'
import { routeBetween } from '#swap/core/routeBetween.ts'
import type { RouteRun } from '#swap/core/routeRun.ts'
import { providerShortName } from '#swap/routing/providerName.ts'

import { payT as t } from './texts.ts'

const SLIPPAGE_BPS = 100
const QUOTE_LIFE_MS = 60_000

export interface DollarPayment {
  readonly account: WalletAccount
  readonly target: PayoutTarget
  readonly to: string
  /** Of aUSD. */
  readonly raw: bigint
  readonly note: string
}

export interface PayPlan extends DollarPayment {
  readonly summary: PaySummary
  /** Absent for a plain transfer on Monad. */
  readonly route?: {
    readonly quote: RouteQuote
    readonly request: RouteRequest
    readonly goodUntilMs: number
  }
}

export async function planPayment(payment: DollarPayment, signal: AbortSignal): Promise<PayPlan | Declined> {
  const { account, target, to, raw } = payment
  if (isDirect(target)) return { ...payment, summary: paySummary(raw, target) }
  const request: RouteRequest = {
    ...routeBetween(
      { ...AUSD, chainId: 'monad', owner: getAddress(account.evmAddress) },
      { ...target.asset, chainId: target.chainId, owner: to },
    ),
    amountRaw: raw,
    slippageBps: SLIPPAGE_BPS,
  }
  const { quoteResilient } = await import('#swap/routing/routingFacade.ts')
  const answer = await quoteResilient(request, request.fromAddress, { signal })
  if (answer.status === 'unavailable') {
    const providers = [...new Set(answer.providers.map(providerShortName))].join(', ')
    return new Declined(t('pay.err.unavailable', { providers }))
  }
  if (answer.status !== 'ok')
    return new Declined(t('pay.err.noRoute', { symbol: target.asset.symbol, chain: target.label }))
  const quote = answer.quotes.best
  const route = { quote, request, goodUntilMs: Date.now() + QUOTE_LIFE_MS }
  return { ...payment, summary: paySummary(raw, target, quote), route }
}

/** What the list of payments says of it. */
export function paidIn({ to, target, summary: { sendUsd, receiveUsd } }: PayPlan): PaidOut {
  const { chainId: network, asset } = target
  return {
    to,
    coin: AUSD,
    amount: sendUsd,
    usd: sendUsd,
    ...(!isDirect(target) && { gets: { network, symbol: asset.symbol, amount: receiveUsd } }),
  }
}

export async function makePayment(
  plan: PayPlan,
  payer: MonadPayer,
  listeners: { onProgress: OnProgress; onUpdate: (run: RouteRun) => void },
): Promise<MonadPayment> {
  const { account, to, raw, route } = plan
  if (!route) {
    const call = tokenTransfer(AUSD.address, getAddress(to), raw)
    const record = paidIn(plan)
    const step = { label: t('pay.monadTransfer'), call, record }
    return payCallsOnMonad({ ...payer, intent: plan, onProgress: listeners.onProgress }, [step])
  }
  const { executeQuote } = await import('#swap/execute/executeQuote.ts')
  return executeQuote(route.quote, {
    account,
    keyring,
    request: route.request,
    paid: paidIn(plan),
    intent: plan,
    ...listeners,
  })
}
