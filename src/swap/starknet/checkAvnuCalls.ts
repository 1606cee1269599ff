/*
 * Compares the calls that AVNU built with the quote, the taker and the fee before they are handed
 * on. checkAvnuCalls reads the swap's calldata by position, and an approval is accepted only in
 * front of the swap. The first broken rule decides which UserError is thrown.
 */
import { routes } from '#config/deployment/routes.ts'
import { FEE_BPS, FEE_RECIPIENT_STARKNET } from '#core/chains/fees.ts'
import { sameStarknetAddr as sameFelt } from '#core/chains/starknet/starknetAddressText.ts'
import { asUnits } from '#lib/amounts/asUnits.ts'
import { UserError } from '#lib/UserError.ts'

import { avnuT } from './texts.ts'

export const AVNU_EXCHANGE = routes.avnu.exchange

/** AVNU rounds its minimum a little further down than the slippage asks. */
const ROUNDING_BPS = 5

/** Positions in the calldata of `multi_route_swap`. An amount takes two. */
const AT = {
  sellToken: 0,
  sellAmount: 1,
  buyToken: 3,
  minimum: 6,
  beneficiary: 8,
  feeBps: 9,
  feeRecipient: 10,
}

/**
 * Felts are kept as text in whatever notation they came, so compare them with sameFelt or asUnits,
 * never with ===.
 */
export interface AvnuCall {
  readonly to: string
  readonly entrypoint: string
  readonly calldata: readonly string[]
}

export interface StarknetTrade {
  readonly sellToken: string
  readonly buyToken: string
  readonly sellAmount: bigint
  readonly buyAmount: bigint
}

/**
 * Its code lets callers tell this state from other user errors.
 */
export class StarknetFeeNotSetError extends UserError {
  constructor() {
    super(avnuT('switchedOff'), { code: 'starknet-fee-not-set' })
  }
}

/** Throws unless the calls make exactly the quoted trade for `taker`. `slippage` is a fraction: 0.005 for 0.5%. */
export function checkAvnuCalls(
  calls: readonly AvnuCall[],
  quote: StarknetTrade,
  taker: string,
  slippage: number,
  feeRecipient: string = FEE_RECIPIENT_STARKNET,
): void {
  if (!feeRecipient) throw new StarknetFeeNotSetError()
  // The swap must be the last call. An empty list gives undefined here and is refused on the next
  // line.
  const swap = calls.at(-1)
  if (!swap || calls.length > 2) throw new UserError(avnuT('oddTransaction'))
  const { calldata } = swap
  const holds = (at: number, value: string | number) => sameFelt(calldata[at], value)
  // For a slippage of 0.01 this is 9900 - 5 = 9895, so a quote of 1,000,000 must pay at least
  // 989,500.
  const leastBps = BigInt(Math.floor((1 - slippage) * 10_000) - ROUNDING_BPS)

  // The order sets which message wins. All conditions are worked out at once, even for short
  // calldata, so the helpers must cope with absent felts. An unreadable minimum becomes -1n and
  // falls below the limit.
  const rules = [
    ['oddContract', sameFelt(swap.to, AVNU_EXCHANGE) && swap.entrypoint === 'multi_route_swap'],
    ['oddCalldata', calldata.length > AT.feeRecipient],
    ['notTheQuote', holds(AT.sellToken, quote.sellToken) && holds(AT.buyToken, quote.buyToken)],
    ['notTheQuote', u256At(calldata, AT.sellAmount) === quote.sellAmount],
    ['paysAnother', holds(AT.beneficiary, taker)],
    ['swapWithoutFee', holds(AT.feeBps, FEE_BPS) && holds(AT.feeRecipient, feeRecipient)],
    ['lowMinimum', (avnuMinimumOut(calls) ?? -1n) >= (quote.buyAmount * leastBps) / 10_000n],
    ['oddApproval', calls.slice(0, -1).every((call) => isExactApproval(call, quote))],
  ] as const
  const broken = rules.find(([, isKept]) => !isKept)
  if (broken) throw new UserError(avnuT(broken[0]))
}

/** The least that the swap pays. */
export function avnuMinimumOut(calls: readonly AvnuCall[]): bigint | undefined {
  return u256At(calls.at(-1)?.calldata ?? [], AT.minimum)
}

/**
 * The approved amount must equal the sell amount: a larger allowance is refused as well.
 */
function isExactApproval({ to, entrypoint, calldata }: AvnuCall, quote: StarknetTrade): boolean {
  return (
    entrypoint === 'approve' &&
    sameFelt(to, quote.sellToken) &&
    sameFelt(calldata[0], AVNU_EXCHANGE) &&
    u256At(calldata, 1) === quote.sellAmount
  )
}

/** Two felts, the low 128 bits first. */
function u256At(calldata: readonly string[], at: number): bigint | undefined {
  // An absent felt counts as 0, an unreadable one makes the whole amount undefined. Low 5 and high
  // 1 give 2^128 + 5.
  const [low, high] = [asUnits(calldata[at] ?? '0'), asUnits(calldata[at + 1] ?? '0')]
  return low === undefined || high === undefined ? undefined : low + (high << 128n)
}
