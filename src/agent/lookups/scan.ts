import { dollars } from '#agent/prompt/figures.ts'
import { sanitizeUntrusted, untrustedBlock } from '#agent/prompt/framing.ts'
import { isSilent } from '#lib/http/serviceFetch.ts'
import { scanToken } from '#portfolio/scan/scanToken.ts'

import { type Lookup, MARKETS_SILENT, flagsText } from './lookup.ts'

export const lookUp: Lookup = async ({ token = '' }) => {
  if (isSilent('market')) return MARKETS_SILENT
  const scan = await scanToken(token, Date.now())
  if (!scan) return `Couldn't scan ${token} — it may not be listed.`
  const { symbol, priceUsd, liquidityUsd, volume24h, flags } = scan
  const market = `price ${priceUsd ? `$${priceUsd}` : 'n/a'}, liquidity ${dollars(Math.round(liquidityUsd))}, 24h vol ${dollars(Math.round(volume24h))}`
  return untrustedBlock(
    'token metadata',
    `Scan of ${sanitizeUntrusted(symbol, 40)}: ${market}. Flags: ${flagsText(flags) || 'none'}.`,
  )
}
