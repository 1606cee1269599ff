import { serviceFetch } from '#lib/http/serviceFetch.ts'
import { scanFlagText } from '#portfolio/scan/scanFlagText.ts'
import { scanToken } from '#portfolio/scan/scanToken.ts'
import { exitCheck } from '#swap/routing/exitCheck.ts'

import { AutopilotRefusal } from './AutopilotRefusal.ts'
import type { ResolvedToken } from './resolveMonadToken.ts'
import { autopilotT as t } from './texts.ts'

/** Refuses a token without a proven way back out, or with a bad sign in its market. */
export async function scanUnattendedBuy(
  token: ResolvedToken,
  pay: ResolvedToken,
  payAmountRaw: bigint,
  expectedOutRaw: bigint,
  owner: string,
): Promise<void> {
  const [exit, scan] = await Promise.all([
    exitCheck({
      chainId: 'monad',
      tokenAddress: token.address,
      tokenDecimals: token.decimals,
      payToken: pay.address,
      payDecimals: pay.decimals,
      payAmountRaw,
      expectedOutRaw,
      fromAddress: owner,
    }),
    scanToken(token.address, Date.now(), serviceFetch.market, 'monad').catch(() => null),
  ])
  const refusal = (why: string) => new AutopilotRefusal(t('wontBuy', { symbol: token.symbol, why }))
  if (exit.verdict !== 'sellable') throw refusal(exit.message)
  if (!scan) throw refusal(t('noScan'))
  const bad = scan.flags.find(({ level }) => level === 'bad')
  if (bad) throw refusal(t('flagged', { flag: scanFlagText(bad.label) }))
}
