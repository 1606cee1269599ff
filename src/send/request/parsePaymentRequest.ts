import { inOnePiece } from '#lib/format/address.ts'

import { parseEip681 } from './parseEip681.ts'
import { parseSolanaPay } from './parseSolanaPay.ts'
import { type ParseContext, type PaymentRequestResult, refused } from './paymentRequest.ts'
import { requestT as t } from './texts.ts'

const LONGEST = 2048

/** Reads a scanned text as a payment in the coin that the user is sending. Never throws, and fetches nothing. */
export function parsePaymentRequest(scanned: string, context: ParseContext): PaymentRequestResult {
  const text = inOnePiece(scanned.trim())
  if (!text) return refused(t('qr.empty'))
  if (text.length > LONGEST) return refused(t('qr.notAddress'))
  const [prefix, scheme] = /^([a-z][a-z\d+.-]*):/i.exec(text) ?? []
  // Whether it is an address is judged by the form, like what is typed.
  if (prefix === undefined || scheme === undefined)
    return /\s/.test(text) ? refused(t('qr.notAddress')) : { ok: true, to: text, notes: [] }
  const body = text.slice(prefix.length)
  const { kind, chainName: chain } = context
  const name = scheme.toLowerCase()
  switch (name) {
    case 'ethereum':
      return kind === 'evm' ? parseEip681(body, context) : refused(t('qr.evmOnOther', { chain }))
    case 'solana':
      return kind === 'solana' ? parseSolanaPay(body, context) : refused(t('qr.solanaOnOther', { chain }))
    case 'wc':
      return refused(t('qr.walletConnect'))
    case 'http':
    case 'https':
      return refused(t('qr.webLink'))
    default:
      return refused(t('qr.otherScheme', { name, chain }))
  }
}
