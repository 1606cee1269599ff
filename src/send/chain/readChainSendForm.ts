import { plainMemo, validateMemo } from '#chains/memoRules.ts'
import { type AmountFault, parseAmount } from '#lib/amounts/baseUnits.ts'

import type { ChainSendAdapter } from './chainSendAdapter.ts'

export interface ChainSendFields {
  to: string
  amount: string
  /** Whole-balance Max is on. */
  maxed: boolean
  memo: string
}

export interface ChainSendVerdicts {
  /** `undefined` while the text is too short to judge. */
  isRecipient: boolean | undefined
  memoError: string | undefined
  amountFault: AmountFault | 'over' | undefined
}

/** `capRaw` is the most that may be typed. */
export function readChainSendForm(
  {
    recipient,
    memo: memoKind,
    amountDecimals,
  }: Pick<ChainSendAdapter<never>, 'recipient' | 'memo' | 'amountDecimals'>,
  { to, amount, maxed, memo }: ChainSendFields,
  capRaw: bigint,
): ChainSendVerdicts {
  const memoVerdict = memoKind && validateMemo(memoKind, plainMemo(memo))
  return {
    isRecipient: to.length < recipient.minLength ? undefined : recipient.validate(to),
    memoError: memoVerdict?.ok === false ? memoVerdict.error : undefined,
    amountFault: maxed ? undefined : amountFaultOf(parseAmount(amount, amountDecimals), capRaw),
  }
}

function amountFaultOf(raw: bigint | AmountFault, capRaw: bigint): ChainSendVerdicts['amountFault'] {
  if (typeof raw !== 'bigint') return raw
  if (raw === 0n) return 'empty'
  return raw > capRaw ? 'over' : undefined
}
