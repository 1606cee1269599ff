/*
 * Gates a buy that nobody confirms by hand. A sell-back check and a market scan run side by side,
 * and the first objection found in their results is thrown as an AutopilotRefusal. The promise
 * resolves without a value, so returning at all is the go-ahead.
 */
import { serviceFetch } from '#lib/http/serviceFetch.ts'
import { scanFlagText } from '#portfolio/scan/scanFlagText.ts'
import { scanToken } from '#portfolio/scan/scanToken.ts'
import type { RouteQuote } from '#swap/core/route.ts'
import { askExit } from '#swap/routing/exitCheck.ts'

import { AutopilotRefusal } from './AutopilotRefusal.ts'
import type { ResolvedToken } from './resolveMonadToken.ts'
import { autopilotT as t } from './texts.ts'

/** Refuses a token without a proven way back out, or with a bad sign in its market. */
export async function scanUnattendedBuy(
  token: ResolvedToken,
  pay: ResolvedToken,
  amountRaw: bigint,
  bought: RouteQuote,
  owner: string,
): Promise<void> {
  const onMonad = { chainId: 'monad' }
  // A scan that throws becomes null and is turned into a refusal below. A rejection from askExit
  // isn't caught, so it reaches the caller as it is.
  const [exit, scan] = await Promise.all([
    askExit({ pay: { ...pay, ...onMonad }, amountRaw, out: { ...token, ...onMonad }, owner }, bought),
    scanToken(token.address, Date.now(), serviceFetch.market, 'monad').catch(() => null),
  ])
  const refusal = (why: string) => new AutopilotRefusal(t('wontBuy', { symbol: token.symbol, why }))
  if (exit && exit.verdict !== 'sellable') throw refusal(exit.message)
  if (!scan) throw refusal(t('noScan'))
  const bad = scan.flags.find(({ level }) => level === 'bad')
  if (bad) throw refusal(t('flagged', { flag: scanFlagText(bad.label) }))
}
