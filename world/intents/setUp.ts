/*
 * Answers quote, status and deposit calls for the intents network, mounted both behind the backend
 * and as an outside service. The two mounts share one array of orders: a quote that is not dry
 * adds an order, the order book's job moves it along, and status finds it by address and memo. The
 * returned handle exposes that array and settings that are read at the time of a quote, so a test
 * can change them midway.
 */
import { formatUnits } from 'viem'

import type { Ground } from '#world/ground.ts'
import { lessShare, usdOf } from '#world/routes/assets.ts'
import type { Service } from '#world/service.ts'

import { newDepositPlace } from './deposits.ts'
import { amountOutFor, createOrderBook, FILL_SECONDS, type Order } from './orderBook.ts'
import { LISTED, tokenList } from './tokenList.ts'

interface QuoteRequest {
  dry: boolean
  swapType: string
  slippageTolerance: number
  originAsset: string
  destinationAsset: string
  amount: string
  refundTo: string
  recipient: string
  deadline: string
  confidentiality?: string
}

export interface Intents {
  /** Oldest first. To have one refunded, move the price beyond its slippage before it is filled. */
  orders: readonly Order[]
  /** While false, confidential quotes are refused with 401. */
  offersConfidential: boolean
  /** Changes the request of every quote before it is priced and echoed, as a lying relay would. */
  tamper?: ((request: QuoteRequest) => QuoteRequest) | undefined
}

const LEAST_USD = 0.1

/** The 1Click API, behind the backend's relay and at its own address. */
export function setUp(ground: Ground): Intents {
  const orders = createOrderBook(ground)
  const intents: Intents = { orders, offersConfidential: true }
  const list = tokenList(ground.market)
  const api: Service = (asked) => {
    const { path, query, body } = asked
    if (path === '/v0/quote') {
      const request = JSON.parse(body) as QuoteRequest
      // Judged on the request as it was sent, before `tamper` can change it.
      if (request.confidentiality && !intents.offersConfidential) return refuse(401, 'Unauthorized')
      return quote(ground, orders, intents.tamper?.(request) ?? request)
    }
    if (path === '/v0/status') return status(orders, query.get('depositAddress'), query.get('depositMemo'))
    // Other paths go to the token list, which gives undefined for those it does not know either.
    if (path !== '/v0/deposit/submit') return list(asked)
    const { depositAddress, memo = null } = JSON.parse(body) as { depositAddress: string; memo?: string }
    // Submitting a deposit changes nothing; the order book finds payments on the chain by itself.
    // The caller just gets the current status.
    return status(orders, depositAddress, memo)
  }
  ground.backend('intents', api)
  ground.service('oneclick', api)
  return intents
}

/**
 * Checks tokens, then addresses, then value, so a refused quote leaves no deposit place or order
 * behind.
 */
async function quote(ground: Ground, orders: Order[], request: QuoteRequest): Promise<Response> {
  const { recipient, refundTo, deadline } = request
  const [origin, destination] = [request.originAsset, request.destinationAsset].map((id) =>
    LISTED.find(({ assetId }) => assetId === id),
  )
  if (!origin || !destination) return refuse(400, origin ? 'tokenOut is not valid' : 'tokenIn is not valid')
  if (!recipient || !refundTo)
    return refuse(400, recipient ? 'refundTo is not valid' : 'recipient is not valid')
  // The amount comes as whole digits in the smallest unit, since `BigInt` throws on a decimal
  // point.
  const amountIn = BigInt(request.amount)
  const amountInUsd = usdOf(ground.market, origin, amountIn)
  if (amountInUsd < LEAST_USD) return refuse(400, 'Amount is too low for bridge')
  const amountOut = amountOutFor(ground, origin, destination, amountIn)
  // The tolerance is in basis points: 100 on an output of 1,000,000 sets the floor at 990,000.
  // `fill` refunds when the price has fallen below it.
  const minAmountOut = lessShare(amountOut, request.slippageTolerance)

  // A dry quote is priced alike but gets no place, hence no order and no deposit fields in the
  // answer.
  const place = request.dry ? undefined : await newDepositPlace(ground, origin.network)
  if (place)
    orders.push({
      origin,
      destination,
      amountIn,
      amountOut,
      minAmountOut,
      recipient,
      refundTo,
      place,
      isFlexible: request.swapType === 'FLEX_INPUT',
      // The world's clock may have been moved ahead of the wallet's.
      deadlineMs: Date.parse(deadline) + Math.max(0, ground.clock.now() - Date.now()),
      status: 'PENDING_DEPOSIT',
      deposited: 0n,
    })
  // `quoteRequest` echoes the request after `tamper`, and `deadline` is the text received, not the
  // shifted time that the order keeps.
  return Response.json({
    timestamp: new Date(ground.clock.now()).toISOString(),
    quoteRequest: request,
    quote: {
      ...(place && { depositAddress: place.address, depositMemo: place.memo, deadline }),
      amountIn: String(amountIn),
      amountInFormatted: formatUnits(amountIn, origin.decimals),
      amountInUsd: amountInUsd.toFixed(4),
      amountOut: String(amountOut),
      amountOutFormatted: formatUnits(amountOut, destination.decimals),
      amountOutUsd: usdOf(ground.market, destination, amountOut).toFixed(4),
      minAmountOut: String(minAmountOut),
      timeEstimate: FILL_SECONDS,
    },
  })
}

function status(orders: readonly Order[], address: string | null, memo: string | null): Response {
  // An absent memo counts as null on both sides. An order on the shared Stellar account is
  // therefore not found by its address alone.
  const order = orders.find(({ place }) => place.address === address && (place.memo ?? null) === memo)
  if (!order) return refuse(404, 'Deposit address not found')
  const { payout, refundReason } = order
  // The list of hashes stays empty until the payout, and `refundReason` drops out of the JSON
  // while undefined.
  return Response.json({
    status: order.status,
    swapDetails: { destinationChainTxHashes: payout ? [{ hash: payout }] : [], refundReason },
  })
}

const refuse = (code: number, message: string) => Response.json({ message }, { status: code })
