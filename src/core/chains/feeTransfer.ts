import { FEE_BPS, FEE_RECIPIENT_EVM, feeOf } from './fees.ts'

/** The service fee as a transfer of its own, beside the trade it belongs to. */
export interface FeeTransfer {
  /** "native" or the token's address. */
  readonly token: string
  readonly amount: bigint
  readonly recipient: string
  /** Whether the fee is part of what the user spends or of what the user receives. */
  readonly side: 'input' | 'output'
  readonly basisRaw: bigint
  readonly bps: number
}

export interface FeeContext {
  readonly inputToken?: string
  readonly inputAmountRaw?: bigint
}

/** Why a fee transfer must not be signed, or nothing. */
export function checkFeeTransfer(
  fee: FeeTransfer,
  { inputToken, inputAmountRaw }: FeeContext = {},
): string | undefined {
  if (!sameText(fee.recipient, FEE_RECIPIENT_EVM))
    return `fee recipient ${fee.recipient} is not ZELVAR's fee wallet`
  if (!Number.isInteger(fee.bps) || fee.bps < 1 || fee.bps > FEE_BPS) {
    return `fee rate ${fee.bps} bps is outside 1–${FEE_BPS}`
  }
  if (fee.amount <= 0n) return 'fee amount is not positive'
  if (fee.amount > feeOf(fee.basisRaw, fee.bps)) return 'fee is larger than its rate allows'
  if (fee.side === 'output') return undefined
  if (inputAmountRaw !== undefined && inputAmountRaw !== fee.basisRaw) {
    return 'fee is based on a different amount than the one being swapped'
  }
  if (inputToken !== undefined && !sameText(inputToken, fee.token)) {
    return 'fee is in a different token than the one being swapped'
  }
  return undefined
}

function sameText(a: string, b: string): boolean {
  return a.toLowerCase() === b.toLowerCase()
}
