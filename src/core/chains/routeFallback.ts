// What may happen after a route of a swap has failed: nothing that could spend the user's money twice or give clearly
// less than what was confirmed.
import { lessBps } from '#lib/amounts/bps.ts'

interface Quote {
  readonly provider: string
  readonly outAmountRaw: bigint
  readonly execution: { readonly kind: string }
}

/** The least output that the user's slippage accepts, in base units. */
export const quoteMinOut = ({ outAmountRaw }: Pick<Quote, 'outAmountRaw'>, slippageBps: number): bigint =>
  lessBps(outAmountRaw, slippageBps)

const OWN_CONDITION =
  /not enough.*for gas|insufficient funds for gas|user (?:rejected|denied|cancel)|cancell?ed|locked|unlock/is

/** False when the user or the state of the wallet is the reason: another route would fail in the same way. */
export function isRetryableFailure(message: string): boolean {
  return !OWN_CONDITION.test(message)
}

/** The best quote of a provider that wasn't tried, of the same kind and not below the least output. */
export function pickFallbackQuote<Candidate extends Quote>(
  candidates: readonly Candidate[],
  tried: ReadonlySet<string>,
  minOut: bigint,
  kind: string,
): Candidate | undefined {
  return candidates
    .filter(({ provider, execution }) => !tried.has(provider) && execution.kind === kind)
    .filter(({ outAmountRaw }) => outAmountRaw >= minOut)
    .toSorted((a, b) => Number(b.outAmountRaw > a.outAmountRaw) - Number(b.outAmountRaw < a.outAmountRaw))[0]
}

/** One quote per provider: a fresh one takes the place of the earlier one. */
export function mergeQuotes<Candidate extends Pick<Quote, 'provider'>>(
  earlier: readonly Candidate[],
  fresh: readonly Candidate[],
): Candidate[] {
  return [...new Map([...earlier, ...fresh].map((quote) => [quote.provider, quote])).values()]
}
