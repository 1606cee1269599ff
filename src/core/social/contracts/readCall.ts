import {
  type Abi,
  type DecodeFunctionDataReturnType,
  type EncodeFunctionDataParameters,
  decodeFunctionData,
  encodeFunctionData,
  toFunctionSelector,
} from 'viem'

import { attempt } from '#lib/attempt.ts'
import type { Hex } from '#lib/encoding/hex.ts'

/** By the selector alone, which is all that a contract dispatches on. `data` is in lower case. */
export function callsOneOf<const Contract extends Abi>(
  abi: Contract,
  names: readonly DecodeFunctionDataReturnType<Contract>['functionName'][],
  data: Hex,
): boolean {
  const wanted = new Set<unknown>(names)
  return abi.some(
    (item) => item.type === 'function' && wanted.has(item.name) && data.startsWith(toFunctionSelector(item)),
  )
}

/** A call counts only in its one canonical encoding: the contract could read any other differently. */
export function readCall<const Contract extends Abi>(
  abi: Contract,
  data: Hex,
): DecodeFunctionDataReturnType<Contract> | 'unreadable' | 'inexact' {
  const call = attempt(() => decodeFunctionData({ abi, data }))
  if (!call) return 'unreadable'
  const again = attempt(() => encodeFunctionData({ abi, ...call } as EncodeFunctionDataParameters))
  return again === data ? call : 'inexact'
}
