import { encodeFunctionData, erc20Abi, getAddress } from 'viem'

import { transactionT } from '#app/i18n/transactionTexts.ts'
import type { ChainDescriptor } from '#core/chains/chains.ts'
import { isHexAddress } from '#core/chains/evm/isHexAddress.ts'
import { amountText } from '#lib/amounts/baseUnits.ts'
import type { Hex } from '#lib/encoding/hex.ts'
import { isUserError } from '#lib/UserError.ts'

import { errorFirstLine } from '#chains/errorTexts.ts'
import { type EvmTransaction, examineCall } from './examineCall.ts'

export interface EvmTransferRequest {
  readonly chain: ChainDescriptor
  /** `address` is "native" for the network's own coin. */
  readonly token: { readonly address: string; readonly symbol: string; readonly decimals: number }
  readonly from: string
  /** As the user typed it. */
  readonly to: string
  readonly amountRaw: bigint
  /** Somebody else pays the fee, so the balance only has to cover the amount. */
  readonly feeCovered?: boolean
}

export interface EvmTransferPlan {
  /** A blocked plan has the chain id only: there is nothing to sign. */
  readonly tx: (EvmTransaction & { readonly to: Hex }) | { readonly chainId: number; readonly to?: undefined }
  /** Why it can't be made. "declined" has a sentence for the person; others may carry a node's words. */
  readonly block?: { readonly code: string; readonly message: string }
  readonly human: string
}

/** For the review. Who gets it is judged by `send/rules`. */
export async function prepareEvmTransfer(request: EvmTransferRequest): Promise<EvmTransferPlan> {
  const { chain, token, amountRaw } = request
  const { symbol, decimals } = chain.gasToken
  const block = (code: string, message: string): EvmTransferPlan => ({
    tx: { chainId: chain.chainId ?? 0 },
    block: { code, message },
    human: '',
  })
  if (!isHexAddress(request.to)) return block('declined', transactionT('send.block.badAddress'))
  const to = getAddress(request.to.toLowerCase())
  const from = getAddress(request.from)
  const native = token.address === 'native'

  const call = native ? { to, value: amountRaw } : tokenTransfer(token.address, to, amountRaw)
  const { transaction, fault, revert, balance, ...examined } = await examineCall(chain, from, call)
  const need = request.feeCovered ? amountRaw : examined.need
  // First, since nodes refuse to estimate what the sender can't pay.
  if (native && balance !== undefined && need > balance)
    return block(
      'insufficient-funds',
      `Amount + gas exceeds balance (need ~${amountText(need, decimals)} ${symbol}).`,
    )
  if (revert !== undefined && !native)
    return block(
      'simulation-revert',
      `Transfer simulation reverted: ${revert || 'no reason given'}`.slice(0, 190),
    )
  if (isUserError(fault)) return block('declined', fault.message)
  if (!transaction?.to)
    return block(
      'prepare-failed',
      `Could not estimate the transaction: ${revert === undefined ? errorFirstLine(fault) : `execution reverted ${revert}`.trim()}`,
    )
  // Without the balance nobody can say that the transfer is covered.
  if (native && balance === undefined) throw new Error(`${chain.name} RPC failed: the balance can't be read.`)

  return {
    tx: { ...transaction, to: transaction.to },
    human: `Send ${amountText(amountRaw, token.decimals)} ${token.symbol} on ${chain.name} to ${to}`,
  }
}

export function tokenTransfer(token: string, to: Hex, amount: bigint): { to: Hex; data: Hex } {
  return {
    to: getAddress(token),
    data: encodeFunctionData({ abi: erc20Abi, functionName: 'transfer', args: [to, amount] }),
  }
}
