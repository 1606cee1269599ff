import { type FeeContext, type FeeTransfer, checkFeeTransfer } from '#core/chains/feeTransfer.ts'
import { FEE_BPS, FEE_RECIPIENT_EVM, feeOf } from '#core/chains/fees.ts'
import { withFate } from '#chains/errors.ts'
import { type FeeResult, feeStatusText, notTaken, takeFee } from '#chains/serviceFee.ts'
import type { Hex } from '#lib/encoding/hex.ts'

import { evmClient } from './evmClient.ts'
import { tokenTransfer } from './prepareEvmTransfer.ts'
import { type SendCall, type SendOutcome, sendCall } from './sendCall.ts'
import { txStatus } from './waitForReceipt.ts'

type Payer = Pick<SendCall, 'chain' | 'account' | 'keyring'>

/** Sends a service fee that passes its check; one that doesn't is "unsent". */
export async function sendEvmFeeTransfer(
  request: Payer & Pick<SendCall, 'nonce' | 'onStep'>,
  fee: FeeTransfer,
  context: FeeContext = {},
): Promise<SendOutcome> {
  const refusal = checkFeeTransfer(fee, context)
  if (refusal !== undefined) return { is: 'unsent', error: withFate(refusal, 'unsent') }
  const to = fee.recipient as Hex
  const call = fee.token === 'native' ? { to, value: fee.amount } : tokenTransfer(fee.token, to, fee.amount)
  return sendCall({ ...request, call })
}

export interface EvmFee extends Payer {
  /** "native" or the token's address. */
  readonly token: string
  readonly basisRaw: bigint
  readonly side: FeeTransfer['side']
  readonly bps?: number
  readonly onStatus?: (text: string) => void
}

/** Takes the wallet's fee on an amount. Never throws, and takes it at most once. */
export async function takeEvmFee(fee: EvmFee): Promise<FeeResult> {
  const { chain, account, keyring, token, basisRaw, side, bps = FEE_BPS, onStatus } = fee
  const amount = feeOf(basisRaw, bps)
  if (amount === 0n || FEE_RECIPIENT_EVM === '') return { ok: true }
  try {
    evmClient(chain)
    onStatus?.(feeStatusText(bps))
  } catch (error) {
    return notTaken(error)
  }
  const transfer = { token, amount, recipient: FEE_RECIPIENT_EVM, side, basisRaw, bps }
  const unsure: Hex[] = []
  let nonce: number | undefined
  return takeFee(
    async () => {
      const request = { chain, account, keyring, ...(nonce !== undefined && { nonce }) }
      const outcome = await sendEvmFeeTransfer(request, transfer)
      if (outcome.is === 'done') return
      if (outcome.is === 'unsure') unsure.push(outcome.hash)
      // Whatever follows one that may still land takes its number, so that only one of them can.
      if (outcome.is !== 'unsent') nonce = outcome.is === 'unsure' ? outcome.nonce : undefined
      throw outcome.error
    },
    async () => {
      const found = await Promise.all(unsure.map((hash) => txStatus(chain, hash)))
      if (found.includes('success')) return 'landed'
      if (found.includes('reverted')) nonce = undefined
      return 'failed'
    },
  )
}
