/*
 * Translates the English risk labels that riskFlags gives, matching those with a number by pattern
 * and the rest by their exact text.
 */
import { discoverT as t } from '#swap/terminal/texts.ts'

const RISK_LABEL_KEYS = new Map([
  ['Low liquidity', 'discover.risk.low'],
  ['Minutes old', 'discover.risk.minutes'],
  ['Under a day old', 'discover.risk.underDay'],
  ['Volume >50x liquidity', 'discover.risk.volume'],
  ['Bought again and again, never sold (24h)', 'discover.risk.neverSold'],
  ['Heavy net selling', 'discover.risk.selling'],
  ['Copies a known symbol', 'discover.risk.copy'],
  ['Barely traded', 'discover.risk.barely'],
] as const)

/** One that isn't known stays as it is. */
export function translateRiskLabel(label: string): string {
  // The parentheses capture rather than match: 'Thin liquidity <$5k' gives '<$5k'. Only a single
  // digit fits.
  const limit = /^Thin liquidity (<\$\dk)$/.exec(label)?.[1]
  if (limit) return t('discover.risk.thin', { limit })
  const pct = /^Down (\d+)% in 24h$/.exec(label)?.[1]
  if (pct) return t('discover.risk.down', { pct })
  // The cast only lets a plain string be looked up among literal keys.
  const key = RISK_LABEL_KEYS.get(label as never)
  return key ? t(key) : label
}
