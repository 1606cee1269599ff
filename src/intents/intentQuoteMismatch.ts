import { isHexAddress } from '#core/chains/evm/isHexAddress.ts'
import { isRecord } from '#lib/isRecord.ts'

import { intentsT as t } from './texts.ts'

const ECHOED = [
  'recipient',
  'refundTo',
  'originAsset',
  'destinationAsset',
  'amount',
  'swapType',
  'depositType',
  'recipientType',
  'refundType',
]

/** Why an answer is not for the request that was sent; null when it is. */
export function intentQuoteMismatch(
  sent: Readonly<Record<string, unknown>>,
  echo: unknown,
  quote: Readonly<Record<string, unknown>>,
  dry: boolean,
): string | null {
  const confidentiality = comparable(sent['confidentiality']) || 'public'
  const isPublic = confidentiality === 'public'
  if (!isRecord(echo)) return dry && isPublic ? null : t('mismatch.noEcho')
  const field = ECHOED.find((name) => comparable(echo[name]) !== comparable(sent[name]))
  if (field) return t('mismatch.field', { field })
  if (!isPublic && comparable(echo['confidentiality']) !== confidentiality)
    return t('mismatch.confidentiality')
  if (echo['dry'] !== undefined && Boolean(echo['dry']) !== dry) return t('mismatch.kind')
  const { amountIn } = quote
  if (amountIn !== undefined && comparable(amountIn) !== comparable(sent['amount']))
    return t('mismatch.amount')
  return null
}

/** Only EVM addresses are caseless. */
function comparable(value: unknown): string {
  const text = typeof value === 'string' ? value.trim() : (JSON.stringify(value ?? undefined) ?? '')
  return isHexAddress(text) ? text.toLowerCase() : text
}
