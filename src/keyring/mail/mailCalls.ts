import {
  type DecodeFunctionDataReturnType,
  decodeFunctionData,
  encodeFunctionData,
  toFunctionSelector,
} from 'viem'

import { MAIL_ABI } from '#core/mail/mailContract.ts'
import { attempt } from '#lib/attempt.ts'
import type { Hex } from '#lib/encoding/hex.ts'

type MailCall = DecodeFunctionDataReturnType<typeof MAIL_ABI>

/** By the selector alone, which is all that the contract dispatches on. */
export function isCallOf(names: readonly MailCall['functionName'][], data: Hex): boolean {
  const selector = data.slice(0, 10).toLowerCase()
  return MAIL_ABI.some(
    (item) => item.type === 'function' && names.includes(item.name) && toFunctionSelector(item) === selector,
  )
}

/** Nothing unless the data is the call's one canonical encoding: any other could be read differently by the contract. */
export function exactMailCall(data: Hex): MailCall | undefined {
  const lowered = data.toLowerCase() as Hex
  return attempt(() => {
    const call = decodeFunctionData({ abi: MAIL_ABI, data: lowered })
    return encodeFunctionData({ abi: MAIL_ABI, ...call }) === lowered ? call : undefined
  })
}
