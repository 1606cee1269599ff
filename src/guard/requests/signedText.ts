// Whatever isn't signed is left out: a site could pad its request until the part that matters is past the end of the
// display.

import { inReadingOrder } from '#guard/core/clipText.ts'
import { jsonText } from '#guard/core/jsonText.ts'
import { personalMessageText, solanaMessageText } from '#guard/core/messageBytes.ts'
import { isTypedDataMethod } from '#guard/core/siteMethods.ts'
import { readTypedData, signedPart } from '#guard/core/typedData.ts'
import { nearArgsBytes, readAction } from '#guard/near/nearActions.ts'
import { asList, asRecord } from '#lib/asValue.ts'
import { attempt } from '#lib/attempt.ts'
import { bytesToUtf8 } from '#lib/encoding/utf8.ts'

import { type SiteRequest, evmCallOf } from './siteRequest.ts'

/** Never throws. What can't be read is given as it was sent. */
export function signedText(request: SiteRequest): string {
  const signed = attempt(() => signedValue(request)) ?? request.params
  return inReadingOrder(typeof signed === 'string' ? signed : (attempt(() => jsonText(signed, 2)) ?? '?'))
}

function signedValue(request: SiteRequest): unknown {
  const [first, second] = request.params
  if (isTypedDataMethod(request.method)) return typedFields(second)
  switch (request.method) {
    case 'eth_sendTransaction':
      return evmCallOf(request)
    case 'personal_sign':
      return personalMessageText(first)
    case 'solana_signMessage':
      return solanaMessageText(first)
    case 'near_signMessage': {
      const { recipient, callbackUrl, message } = asRecord(first)
      return { recipient, callbackUrl, message }
    }
    case 'near_signTransaction':
    case 'near_signAndSendTransaction':
      return nearFields(first)
    case 'near_signAndSendTransactions':
      return asList(asRecord(first)['transactions']).map(nearFields)
    default:
      return undefined
  }
}

function typedFields(value: unknown) {
  const sent = readTypedData(value)
  if (!sent) return undefined
  const { primaryType, message, domain } = signedPart(sent)
  return { primaryType, message, domain }
}

function nearFields(transaction: unknown) {
  const { receiverId, actions } = asRecord(transaction)
  return {
    receiverId,
    actions: asList(actions)
      .map(readAction)
      .map(({ type, params: { methodName, deposit, gas, args } }) => ({
        type,
        methodName,
        deposit,
        gas,
        args: args && (attempt(() => bytesToUtf8(nearArgsBytes(args))) ?? args),
      })),
  }
}
