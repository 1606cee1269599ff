import { SOLANA_ADDRESS } from '#core/chains/addressClass.ts'
import { shortAddress } from '#lib/format/address.ts'

import {
  isDomainName,
  type ParseContext,
  type PaymentRequestResult,
  percentDecoded,
  refused,
} from './paymentRequest.ts'
import { requestT as t } from './texts.ts'

/** What follows "solana:" in a payment request. */
export function parseSolanaPay(body: string, { token }: ParseContext): PaymentRequestResult {
  // The other kind of link lets a shop build the transaction.
  if (/^https?(?::|%3a)/i.test(body)) return refused(t('qr.solanaCheckout'))
  const [, address = '', query] = /^([^?]*)(?:\?(.*))?$/s.exec(body) ?? []
  const to = percentDecoded(address)
  if (to === undefined) return refused(t('qr.badEscape'))
  if (!SOLANA_ADDRESS.test(to) && !isDomainName(to)) return refused(t('qr.noSolAddress'))

  const parameters = new URLSearchParams(query)
  const notes: string[] = []
  if (parameters.get('memo')) notes.push(t('qr.memo'))
  if (parameters.has('reference')) notes.push(t('qr.reference'))
  const mint = parameters.get('spl-token')
  if ((mint ?? 'native') !== token.address) {
    const wanted = mint === null ? t('qr.wantsSol') : t('qr.otherTokenMint', { token: shortAddress(mint) })
    return { ok: true, to, notes: [...notes, wanted] }
  }
  const amount = parameters.get('amount')
  if (amount === null) return { ok: true, to, notes }
  return isPayable(amount, token.decimals)
    ? { ok: true, to, amount, notes }
    : { ok: true, to, notes: [...notes, t('qr.amountSkipped')] }
}

function isPayable(amount: string, decimals: number): boolean {
  const [, fraction = ''] = /^\d+(?:\.(\d+))?$/.exec(amount) ?? []
  return /^\d+(?:\.\d+)?$/.test(amount) && fraction.length <= decimals && /[1-9]/.test(amount)
}
