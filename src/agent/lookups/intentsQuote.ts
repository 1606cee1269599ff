import { dollars, figure } from '#agent/prompt/figures.ts'
import { dataBlock, sanitizeUntrusted } from '#agent/prompt/framing.ts'
import { FEE_BPS } from '#core/chains/fees.ts'
import { addressOf } from '#intents/core/addressOf.ts'
import { type IntentSource, buildSources } from '#intents/core/buildSources.ts'
import { intentDeadlineHours } from '#intents/core/intentChains.ts'
import type { IntentToken } from '#intents/core/intentTokens.ts'
import { toRaw } from '#intents/core/toRaw.ts'
import { fetchIntentTokens } from '#intents/fetchIntentTokens.ts'
import { type IntentQuote, intentQuote } from '#intents/intentQuote.ts'
import { intentsListFetch } from '#intents/intentsListFetch.ts'
import { withTimeout } from '#lib/withTimeout.ts'

import { type Lookup, NO_ACCOUNT, isSameSymbol, plainAmount } from './lookup.ts'

const clip = (text: string) => sanitizeUntrusted(text, 20)

export const lookUp: Lookup = async (action, { account, portfolio, holdings = [] }) => {
  const { from = '', to = '', from_chain: fromChain, to_chain: toChain } = action
  if (!account) return NO_ACCOUNT
  const tokens = await withTimeout(fetchIntentTokens(intentsListFetch), 12_000, [])
  if (tokens.length === 0) return "NEAR Intents' asset list is unreachable right now."

  const sources = buildSources(tokens, portfolio?.rows ?? [], holdings)
  const held = sources.filter(({ token }) => isSameSymbol(token.symbol, from))
  const source = held.find(({ token }) => isOn(token, fromChain)) ?? held[0]
  if (!source) {
    const spendable = sources.slice(0, 12).map(({ token }) => `${clip(token.symbol)} (${token.chainName})`)
    return `The user holds no ${clip(from)} that NEAR Intents lists. Spendable there: ${spendable.join(', ') || 'nothing yet'}.`
  }

  const origin = source.token
  const listed = tokens.filter(({ id, symbol }) => id !== origin.id && isSameSymbol(symbol, to))
  const destination =
    listed.find((token) => isOn(token, toChain)) ?? (listed.length === 1 ? listed[0] : undefined)
  if (!destination) {
    return listed.length > 1
      ? `${clip(to)} exists on several chains through Intents: ${listed.map(({ chainName }) => chainName).join(', ')}. Ask which chain they want it on.`
      : `NEAR Intents does not list ${clip(to)}${toChain ? ` on ${clip(toChain)}` : ''}.`
  }

  const amount = plainAmount(action['amount'], origin.symbol)
  if (!(Number(amount) > 0)) return `A quote needs an amount in ${clip(origin.symbol)}.`
  const refundTo = addressOf(account, origin.kind)
  const recipient = addressOf(account, destination.kind)
  if (!refundTo || !recipient)
    return `This account has no ${(refundTo ? destination : origin).chainName} address, so Intents cannot price this for it.`

  const amountRaw = toRaw(amount, origin.decimals)
  const deadlineHours = intentDeadlineHours(origin.kind)
  return intentQuote({ origin, destination, amountRaw, refundTo, recipient, deadlineHours, dry: true }).then(
    (quote) => quoteText(quote, amount, source, destination),
    (error: Error) => `NEAR Intents refused that quote: ${sanitizeUntrusted(error.message, 200)}`,
  )
}

function isOn({ chainId, chainName, blockchain }: IntentToken, chain: string | undefined): boolean {
  const name = chain?.toLowerCase()
  return !!name && (chainId.includes(name) || chainName.toLowerCase().includes(name) || blockchain === name)
}

function quoteText(
  quote: IntentQuote,
  amount: string,
  { token, balance }: IntentSource,
  destination: IntentToken,
): string {
  const { amountOutFormatted, amountInUsd, amountOutUsd, timeEstimateSec } = quote
  const usd =
    amountInUsd === null || amountOutUsd === null
      ? ''
      : ` (${dollars(amountInUsd)} → ${dollars(amountOutUsd)})`
  const fill = timeEstimateSec ? `Fill ≈ ${Math.round(timeEstimateSec)}s after the deposit confirms. ` : ''
  const lines = [
    `${amount} ${token.symbol} on ${token.chainName} → ≈ ${amountOutFormatted} ${destination.symbol} on ${destination.chainName}${usd}.`,
    `${fill}Every fee is inside that number (solvers, 1Click, ZELVAR ${(FEE_BPS / 100).toFixed(2)}%). They hold ${figure(balance)} ${token.symbol}.`,
    "Solvers hold the coins for the minutes a fill takes; a late or short deposit refunds to the user's own origin address. It is a swap rail, not a privacy tool. To act on it, propose intents_swap.",
  ]
  return dataBlock('NEAR Intents quote', lines.join('\n'))
}
