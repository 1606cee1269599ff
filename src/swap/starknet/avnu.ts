// Swaps inside Starknet skip the routing engine: AVNU alone quotes and builds them.

import { routes } from '#config/deployment/routes.ts'
import { FEE_BPS, FEE_RECIPIENT_STARKNET, INTEGRATOR_NAME } from '#core/chains/fees.ts'
import { sameStarknetAddr as sameFelt } from '#core/chains/starknet/starknetAddressText.ts'
import { asUnits } from '#lib/amounts/asUnits.ts'
import { asList, asRecord, asText } from '#lib/asValue.ts'
import { fetchJson, HttpError } from '#lib/http/fetchJson.ts'
import { type Fetch, serviceFetch } from '#lib/http/serviceFetch.ts'
import { UserError } from '#lib/UserError.ts'
import { asPlainName, fieldAt } from '#swap/core/answerFields.ts'

import {
  type AvnuCall,
  checkAvnuCalls,
  StarknetFeeNotSetError,
  type StarknetTrade,
} from './checkAvnuCalls.ts'
import { avnuT } from './texts.ts'

export const AVNU_BASE = routes.avnu.api

const MAX_SLIPPAGE = 0.2
const NO_ROUTE = /no.*route|liquidity|not found/i

/**
 * The buy amount is left out because it's known only once AVNU has answered.
 */
export interface StarknetSwapRequest extends Omit<StarknetTrade, 'buyAmount'> {
  readonly taker: string
}

export interface StarknetQuote extends StarknetTrade {
  readonly quoteId: string
  readonly integratorFee: bigint
  readonly avnuFeeBps: number
  /** The exchanges that the trade passes. */
  readonly routes: readonly string[]
  /** AVNU doesn't report it. */
  readonly priceImpactPct: null
}

/**
 * Checks the input locally, asks for a single quote and lets quoteOf compare the answer with the
 * request. Amounts travel as hex text: 1000n becomes 0x3e8.
 */
export async function avnuQuote(
  { sellToken, buyToken, sellAmount, taker }: StarknetSwapRequest,
  fetch: Fetch = serviceFetch.route,
  feeRecipient: string = FEE_RECIPIENT_STARKNET,
): Promise<StarknetQuote> {
  if (!feeRecipient) throw new StarknetFeeNotSetError()
  if (sellAmount <= 0n) throw new UserError(avnuT('noAmount'))
  if (sameFelt(sellToken, buyToken)) throw new UserError(avnuT('sameToken'))
  const query = new URLSearchParams({
    sellTokenAddress: sellToken,
    buyTokenAddress: buyToken,
    sellAmount: `0x${sellAmount.toString(16)}`,
    takerAddress: taker,
    integratorFees: `0x${FEE_BPS.toString(16)}`,
    integratorFeeRecipient: feeRecipient,
    integratorName: INTEGRATOR_NAME,
    size: '1',
  })
  // A failed request whose text matches NO_ROUTE, such as 'Insufficient liquidity', is told as a
  // missing route. Other HTTP failures show their status.
  const answer = await fetchJson(`${AVNU_BASE}/swap/v2/quotes?${query.toString()}`, { fetch }).catch(
    explained(({ status, text }) =>
      NO_ROUTE.test(text) ? avnuT('noRoute') : avnuT('quoteFailed', { status }),
    ),
  )
  // An empty list has no first quote, which quoteOf reports as no route.
  return quoteOf(asRecord(asList(answer)[0]), { sellToken, buyToken, sellAmount })
}

/** The calls that make the trade, already checked against the quote. `slippage` is a fraction: 0.005 for 0.5%. */
export async function avnuBuild(
  quote: StarknetQuote,
  taker: string,
  slippage: number,
  fetch: Fetch = serviceFetch.route,
  feeRecipient: string = FEE_RECIPIENT_STARKNET,
): Promise<AvnuCall[]> {
  // The same recipient has to be given here as to avnuQuote, since the built calls are checked
  // against it.
  if (!feeRecipient) throw new StarknetFeeNotSetError()
  // Written as a negation so that NaN is refused too: each comparison with it is false.
  if (!(slippage > 0 && slippage <= MAX_SLIPPAGE)) throw new UserError(avnuT('slippage'))
  // With includeApprove the answer can hold an approval before the swap, which checkAvnuCalls
  // expects in that order.
  const body = { quoteId: quote.quoteId, takerAddress: taker, slippage, includeApprove: true }
  const answer = await fetchJson(`${AVNU_BASE}/swap/v2/build`, { fetch, body }).catch(
    explained(({ status }) => avnuT('buildFailed', { status })),
  )
  const calls = asList(fieldAt(answer, 'calls')).map(callOf)
  // This has to stay before the return: it throws on a mismatch, so callers only receive calls
  // that agree with the quote.
  checkAvnuCalls(calls, quote, taker, slippage, feeRecipient)
  return calls
}

/**
 * Makes a handler for catch. An HttpError turns into a UserError that keeps the original as its
 * cause; other errors are thrown on unchanged.
 */
function explained(sentence: (error: HttpError) => string): (error: unknown) => never {
  return (error) => {
    throw error instanceof HttpError ? new UserError(sentence(error), { cause: error }) : error
  }
}

function quoteOf(said: Record<string, unknown>, trade: Omit<StarknetTrade, 'buyAmount'>): StarknetQuote {
  const quoteId = asText(said['quoteId'])
  const buyAmount = asUnits(said['buyAmount'])
  // A buy amount of 0n is falsy, so a quote that pays nothing is refused like one that can't be
  // read.
  if (!quoteId || !buyAmount) throw new UserError(avnuT('noRoute'))
  if (!sameFelt(said['integratorFeesBps'], FEE_BPS)) throw new UserError(avnuT('quoteWithoutFee'))
  // Compared as numbers, because AVNU may pad or write a felt differently from the request.
  const isOurs =
    sameFelt(said['sellTokenAddress'], trade.sellToken) &&
    sameFelt(said['buyTokenAddress'], trade.buyToken) &&
    sameFelt(said['sellAmount'], trade.sellAmount)
  if (!isOurs) throw new UserError(avnuT('otherTrade'))
  // The tokens and the sell amount come from the request, not from the answer. Unreported fees
  // count as 0, and a route without a usable name shows as '?'.
  return {
    ...trade,
    quoteId,
    buyAmount,
    integratorFee: asUnits(said['integratorFees']) ?? 0n,
    avnuFeeBps: Number(asUnits(said['avnuFeesBps']) ?? 0n),
    routes: asList(said['routes']).map((route) => asPlainName(fieldAt(route, 'name')) ?? '?'),
    priceImpactPct: null,
  }
}

/**
 * Brings a call into the shape that checkAvnuCalls reads. Calldata may arrive as numbers or text,
 * and ends up as text.
 */
function callOf(call: unknown): AvnuCall {
  const { contractAddress, entrypoint, calldata } = asRecord(call)
  return {
    to: asText(contractAddress),
    entrypoint: asText(entrypoint),
    calldata: asList(calldata).map((felt) => (typeof felt === 'number' ? String(felt) : asText(felt))),
  }
}
