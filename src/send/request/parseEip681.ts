import { isHexAddress } from '#core/chains/evm/isHexAddress.ts'
import { amountText } from '#lib/amounts/baseUnits.ts'
import { shortAddress } from '#lib/format/address.ts'

import {
  isDomainName,
  type ParseContext,
  type PaymentRequestResult,
  percentDecoded,
  refused,
} from './paymentRequest.ts'
import { requestT as t } from './texts.ts'

/** `[pay-]target[@chain id][/function][?parameters]` */
const SHAPE = /^(?:pay-)?([^@/?]+)(?:@(\d+))?(?:\/([^?]*))?(?:\?(.*))?$/s

/** What follows "ethereum:" in a payment request. */
export function parseEip681(body: string, context: ParseContext): PaymentRequestResult {
  const shape = SHAPE.exec(body)
  if (!shape) return refused(t('qr.unreadable'))
  const [, rawTarget = '', chainId, call, query] = shape
  const target = percentDecoded(rawTarget)
  if (target === undefined) return refused(t('qr.badEscape'))
  const parameters = new URLSearchParams(query)

  const { chainName: chain, token } = context
  const sameChain = context.evmChainId !== undefined && Number(chainId ?? 1) === context.evmChainId
  const notes: string[] = []
  if (!sameChain)
    notes.push(chainId ? t('qr.otherNetwork', { chainId, chain }) : t('qr.noNetwork', { chain }))
  const pay = (to: string, note?: string, amount?: bigint): PaymentRequestResult => ({
    ok: true,
    to,
    ...(amount !== undefined && { amount: amountText(amount, token.decimals) }),
    notes: note ? [...notes, note] : notes,
    ...(chainId !== undefined && !sameChain && { wrongChain: true }),
  })
  /** An amount for another network would be of another coin. */
  const amountOf = (parameter: string) =>
    sameChain ? eip681Integer(parameters.get(parameter) ?? '') : undefined

  if (!call) {
    if (!isHexAddress(target) && !isDomainName(target)) return refused(t('qr.noAddress'))
    if (!parameters.has('value')) return pay(target)
    if (token.address !== 'native') return pay(target, t('qr.wantsCoin'))
    const amount = amountOf('value')
    return amount ? pay(target, undefined, amount) : pay(target, t('qr.amountSkipped'))
  }
  if (call !== 'transfer') return refused(t('qr.contractCall'))
  const payee = parameters.get('address') ?? ''
  if (!isHexAddress(payee)) return refused(t('qr.noPayee'))
  if (!isHexAddress(target) || target.toLowerCase() !== token.address.toLowerCase())
    return pay(payee, t('qr.otherTokenContract', { token: shortAddress(target) }))
  if (!parameters.has('uint256')) return pay(payee)
  const amount = amountOf('uint256')
  return amount ? pay(payee, undefined, amount) : pay(payee, t('qr.amountSkipped'))
}

const HIGHEST_EXPONENT = 77

/** "2.014e18" as an exact whole number; nothing for a text that isn't one. */
export function eip681Integer(text: string): bigint | undefined {
  const parts = /^(\d+)(?:\.(\d+))?(?:e(\d+))?$/i.exec(text.trim())
  if (!parts) return undefined
  const [, whole = '', fraction = '', power = '0'] = parts
  const exponent = Number(power)
  if (exponent > HIGHEST_EXPONENT || /[1-9]/.test(fraction.slice(exponent))) return undefined
  return BigInt(whole + fraction.slice(0, exponent).padEnd(exponent, '0'))
}
