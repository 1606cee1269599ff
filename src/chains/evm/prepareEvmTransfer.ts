import { encodeFunctionData, erc20Abi, getAddress } from 'viem'
import { getCode } from 'viem/actions'

import type { ChainDescriptor } from '#core/chains/chains.ts'
import { isHexAddress } from '#core/chains/evm/isHexAddress.ts'
import { amountText } from '#lib/amounts/baseUnits.ts'
import { displayNumber } from '#lib/amounts/displayNumber.ts'
import type { Hex } from '#lib/encoding/hex.ts'
import { isUserError } from '#lib/UserError.ts'

import { errorFirstLine } from '#chains/errorTexts.ts'
import { type EvmClient, evmClient } from './evmClient.ts'
import { type EvmTransaction, examineCall } from './examineCall.ts'
import { feeCap } from './networkFees.ts'

export interface EvmTransferRequest {
  readonly chain: ChainDescriptor
  /** `address` is "native" for the network's own coin. */
  readonly token: { readonly address: string; readonly symbol: string; readonly decimals: number }
  readonly from: string
  /** As the user typed it. */
  readonly to: string
  readonly amountRaw: bigint
  /** Whom the user has paid before. */
  readonly knownRecipients?: readonly string[]
  /** Somebody else pays the fee, so the balance only has to cover the amount. */
  readonly feeCovered?: boolean
}

export interface TransferWarning {
  /** "block" stops the transfer. */
  readonly level: 'block' | 'warn' | 'info'
  readonly code: string
  /** In English; translated where it is shown. */
  readonly message: string
}

export interface EvmTransferPlan {
  /** A blocked plan has the chain id only: there is nothing to sign. */
  readonly tx: (EvmTransaction & { readonly to: Hex }) | { readonly chainId: number; readonly to?: undefined }
  /** The most that the network can charge, in whole coins. */
  readonly gasCostUi: number
  readonly gasSymbol: string
  /** In the order in which they were found. A blocked plan ends with its one "block". */
  readonly warnings: readonly TransferWarning[]
  readonly human: string
}

/** How EIP-7702 marks the code of an account that has a key. */
const BORROWED_CODE = '0xef0100'

/** Works out a transfer for the review, with all that the user should know before confirming it. */
export async function prepareEvmTransfer(request: EvmTransferRequest): Promise<EvmTransferPlan> {
  const { chain, token, amountRaw, knownRecipients = [] } = request
  const client = evmClient(chain)
  if (!isHexAddress(request.to))
    return blockedTransferPlan(chain, 'bad-address', 'Recipient is not a valid EVM address.')
  const to = getAddress(request.to.toLowerCase())
  const from = getAddress(request.from)
  const native = token.address === 'native'

  const warnings = recipientWarnings(to, from, knownRecipients)
  const [isToContract, examined] = await Promise.all([
    isContract(client, to),
    examineCall(chain, from, native ? { to, value: amountRaw } : tokenTransfer(token.address, to, amountRaw)),
  ])
  if (isToContract)
    warnings.push({
      level: 'warn',
      code: 'contract-recipient',
      message: 'Recipient is a smart contract.',
    })

  const block = (reason: string, message: string) => blockedTransferPlan(chain, reason, message, warnings)
  const { transaction, fault, revert, balance } = examined
  const need = request.feeCovered ? amountRaw : examined.need
  const { symbol, decimals } = chain.gasToken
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
    gasCostUi: displayNumber(transaction.gas * feeCap(transaction), decimals),
    gasSymbol: symbol,
    warnings,
    human: `Send ${amountText(amountRaw, token.decimals)} ${token.symbol} on ${chain.name} to ${to}`,
  }
}

/** What a contract takes may have no way out. Where no node tells, it counts as somebody's account. */
export async function isContract(client: EvmClient, address: Hex): Promise<boolean> {
  const code = await getCode(client, { address }).catch(() => undefined)
  // An account that borrows a contract's code is still somebody's account.
  return code !== undefined && code !== '0x' && !code.startsWith(BORROWED_CODE)
}

/** A token's transfer as a call of its contract. */
export function tokenTransfer(token: string, to: Hex, amount: bigint): { to: Hex; data: Hex } {
  return {
    to: getAddress(token),
    data: encodeFunctionData({ abi: erc20Abi, functionName: 'transfer', args: [to, amount] }),
  }
}

export function blockedTransferPlan(
  { chainId = 0, gasToken }: ChainDescriptor,
  code: string,
  message: string,
  warnings: readonly TransferWarning[] = [],
): EvmTransferPlan {
  return {
    tx: { chainId },
    gasCostUi: 0,
    gasSymbol: gasToken.symbol,
    warnings: [...warnings, { level: 'block', code, message }],
    human: '',
  }
}

function recipientWarnings(to: string, from: string, known: readonly string[]): TransferWarning[] {
  const warnings: TransferWarning[] = []
  if (to === from)
    warnings.push({ level: 'warn', code: 'self-send', message: 'Recipient is your own address.' })
  if (!known.some((address) => address.toLowerCase() === to.toLowerCase()))
    warnings.push({
      level: 'info',
      code: 'new-recipient',
      message: 'First transfer to this address — verify the FULL address, not just the ends.',
    })
  return warnings
}
