import { INTENTS_REFERRAL, INTENTS_RELAY } from '#config/deployment/intents.ts'
import { asUnits } from '#lib/amounts/asUnits.ts'
import { asNumber, asText } from '#lib/asValue.ts'
import { type Fetch, serviceFetch } from '#lib/http/serviceFetch.ts'
import { isRecord } from '#lib/isRecord.ts'
import { ServiceRefusal } from '#lib/ServiceRefusal.ts'
import { UserError } from '#lib/UserError.ts'

import { askIntents } from './askIntents.ts'
import type { DepositFee } from './depositFee.ts'
import { intentQuoteMismatch } from './intentQuoteMismatch.ts'
import { intentsT as t } from './texts.ts'

export interface IntentQuoteInput {
  readonly origin: { readonly id: string }
  readonly destination: { readonly id: string }
  readonly amountRaw: bigint
  /** On the origin chain. */
  readonly refundTo: string
  /** On the destination chain. */
  readonly recipient: string
  readonly deadlineHours: number
  /** A preview, which reserves no deposit address. */
  readonly dry: boolean
  readonly slippageBps?: number | undefined
  readonly swapType?: 'EXACT_INPUT' | 'FLEX_INPUT'
  readonly confidentiality?: 'public' | 'basic'
}

export interface IntentQuoteOptions {
  readonly noReferral?: boolean
  readonly base?: string
  readonly signal?: AbortSignal | undefined
}

export interface IntentQuote {
  readonly depositAddress: string | null
  readonly depositMemo: string | null
  readonly amountIn: bigint
  readonly amountInFormatted: string
  readonly amountInUsd: number | null
  readonly amountOut: bigint
  readonly amountOutFormatted: string
  readonly amountOutUsd: number | null
  readonly minAmountOut: bigint
  /** ISO time. */
  readonly deadline: string | null
  readonly timeEstimateSec: number | null
  readonly refundFee: bigint
  readonly withdrawFee: bigint
  /** What the paying network takes for the deposit, where it was asked for. */
  readonly depositFee?: DepositFee | undefined
  /** The whole answer. */
  readonly raw: Readonly<Record<string, unknown>>
}

/** The service waits some seconds for solvers' offers. */
const TIMEOUT_MS = 30_000
const HOUR_MS = 3_600_000

/** Throws for every failure, also for an answer that doesn't echo the request. */
export async function intentQuote(
  input: IntentQuoteInput,
  fetch: Fetch = serviceFetch.route,
  { noReferral = false, base = INTENTS_RELAY, signal }: IntentQuoteOptions = {},
): Promise<IntentQuote> {
  const sent = requestOf(input, noReferral)
  const { errorStatus, body } = await askIntents(`${base}/quote`, {
    fetch,
    signal,
    body: sent,
    timeoutMs: TIMEOUT_MS,
  })
  const { quote, quoteRequest, message } = body
  if (errorStatus !== undefined || !isRecord(quote)) {
    if (asText(message)) throw new ServiceRefusal('NEAR Intents', asText(message))
    throw new UserError(t('quote.failed', { status: errorStatus ?? 200 }))
  }
  const reason = intentQuoteMismatch(sent, quoteRequest, quote, input.dry)
  if (reason) throw new UserError(t('quote.refused', { reason }), { code: 'intents-mismatch' })
  return { ...readQuote(quote), raw: body }
}

function requestOf(input: IntentQuoteInput, noReferral: boolean) {
  const { confidentiality = 'public' } = input
  return {
    dry: input.dry,
    swapType: input.swapType ?? 'EXACT_INPUT',
    slippageTolerance: input.slippageBps ?? 100,
    originAsset: input.origin.id,
    depositType: 'ORIGIN_CHAIN',
    destinationAsset: input.destination.id,
    amount: String(input.amountRaw),
    refundTo: input.refundTo,
    refundType: 'ORIGIN_CHAIN',
    recipient: input.recipient,
    recipientType: 'DESTINATION_CHAIN',
    deadline: new Date(Date.now() + input.deadlineHours * HOUR_MS).toISOString(),
    ...(!noReferral && { referral: INTENTS_REFERRAL }),
    ...(confidentiality !== 'public' && { confidentiality }),
  }
}

function readQuote(quote: Record<string, unknown>): Omit<IntentQuote, 'raw'> {
  const units = (field: string) => asUnits(quote[field]) ?? 0n
  const memo = quote['depositMemo']
  return {
    depositAddress: asText(quote['depositAddress']) || null,
    // A destination tag is a number, and a deposit without it is lost.
    depositMemo: typeof memo === 'number' ? String(memo) : asText(memo) || null,
    amountIn: units('amountIn'),
    amountInFormatted: asText(quote['amountInFormatted']),
    amountInUsd: asNumber(quote['amountInUsd']),
    amountOut: units('amountOut'),
    amountOutFormatted: asText(quote['amountOutFormatted']),
    amountOutUsd: asNumber(quote['amountOutUsd']),
    minAmountOut: units('minAmountOut'),
    deadline: asText(quote['deadline']) || null,
    timeEstimateSec: asNumber(quote['timeEstimate']),
    refundFee: units('refundFee'),
    withdrawFee: units('withdrawFee'),
  }
}
