import { getBalance, getBlock, getCode } from 'viem/actions'

import { NoFeeCoin } from '#app/i18n/FeeShort.ts'
import { activeChain } from '#chains/activeChain.ts'
import { evmClient } from '#chains/evm/evmClient.ts'
import { networkFees } from '#chains/evm/networkFees.ts'
import { sendingT } from '#chains/texts.ts'
import { PQ_NETWORKS, type PqNetwork } from '#core/pq/pqNetworks.ts'
import { amountText } from '#lib/amounts/baseUnits.ts'
import type { Hex } from '#lib/encoding/hex.ts'
import { UserError } from '#lib/UserError.ts'
import { pqFeeOf, type PqFee, pqOperationGas, pqPayerFrontNeed, pqPrefund } from '#pq/core/pqGas.ts'
import { pqT as t } from '#pq/texts.ts'

import { loadPqAccount, type PqAccountState, type PqOwner } from './loadPqAccount.ts'

export interface PqDraft {
  /** Which key signs. */
  readonly role: number
  readonly callData: Hex
  readonly callGas: bigint
  /** The network's own coin that the calls move. */
  readonly value: bigint
  /** The price of a unit of gas in a swap's quote: more than this is not paid. */
  readonly maxFee?: bigint | undefined
  /** Looks once more whether it will succeed, since signing takes a while. */
  readonly recheck?: (() => Promise<unknown>) | undefined
}

export type PqDraftOf = (state: PqAccountState) => Promise<PqDraft>

type Asking = Pick<PqOwner, 'account'> & { readonly keyring: Pick<PqOwner['keyring'], 'pqAccountInfo'> }

/** The account, if its network has the contracts that it needs. */
export async function openPqAccount(owner: Asking, net: PqNetwork): Promise<PqAccountState> {
  const state = await loadPqAccount(owner, net)
  if (!state.contractsLive) throw new UserError(t('notLive', { network: activeChain(net).name }))
  return state
}

/** What a review promises about an operation's fee. Rejects when the operation couldn't be sent now. */
export async function quotePqOperation(
  owner: Asking & { readonly net?: PqNetwork | undefined; readonly mostFee?: bigint | undefined },
  draftOf: PqDraftOf,
): Promise<PqFee> {
  const state = await openPqAccount(owner, owner.net ?? 'monad')
  const draft = await draftOf(state)
  const { maxFee } = await examinePqOperation(owner.account.evmAddress as Hex, state, draft, owner.mostFee)
  return pqFeeOf({ ...state, callGas: draft.callGas, maxFee })
}

/** What an operation is offered with at the moment. Rejects when one of the two accounts can't pay, or the fee is too high. */
export async function examinePqOperation(
  payer: Hex,
  { net, balance, deposit }: PqAccountState,
  { callGas, value, maxFee: quoted }: Pick<PqDraft, 'callGas' | 'value' | 'maxFee'>,
  mostFee?: bigint,
) {
  const chain = activeChain(net)
  const client = evmClient(chain)
  const [block, fees, payerBalance, payerCode] = await Promise.all([
    getBlock(client),
    networkFees(client),
    getBalance(client, { address: payer }),
    net === 'ethereum' ? getCode(client, { address: payer }) : undefined,
  ])
  if (fees.type === 'legacy') throw new Error(`${chain.name} gave no fees for this kind of transaction.`)
  const { maxFeePerGas: ceiling, maxPriorityFeePerGas: priorityCeiling, maxCallGas } = PQ_NETWORKS[net]
  if (quoted !== undefined && fees.maxFeePerGas > quoted) throw new UserError(t('feeRose'))
  const asked = quoted ?? fees.maxFeePerGas
  if (asked > ceiling) throw new UserError(t('feeTooHigh', { network: chain.name }))
  if (callGas > maxCallGas) throw new UserError(t('tooMuchGas'))
  const promised = mostFee === undefined ? asked : mostFee / pqOperationGas(callGas, net)
  const canPay = (price: bigint) =>
    price <= ceiling &&
    balance + deposit >= pqPrefund(callGas, price, net) + value &&
    payerBalance >= pqPayerFrontNeed(net, price, callGas)
  // Blocks take their own price, and it rises while the key signs. What it outgrows would wait, and the main account with it.
  const maxFee = promised > asked && canPay(promised) ? promised : asked
  const { symbol, decimals } = chain.gasToken
  const prefund = pqPrefund(callGas, maxFee, net)
  if (mostFee !== undefined && prefund > mostFee)
    throw new UserError(sendingT('dearerThanShown'), { code: 'dearer' })
  if (balance + deposit < prefund + value)
    throw new UserError(t('leaveRoom', { amount: amountText(prefund, decimals), symbol }))
  const payerNeed = pqPayerFrontNeed(net, maxFee, callGas)
  if (payerBalance < payerNeed)
    throw new NoFeeCoin(
      t('payerShort', { amount: amountText(payerNeed, decimals), symbol, network: chain.name }),
      { network: chain.id, missing: payerNeed - payerBalance },
    )
  if (payerCode !== undefined && payerCode !== '0x') throw new UserError(t('payerDelegated'))
  return { block, maxFee, priorityFee: least(fees.maxPriorityFeePerGas, priorityCeiling, maxFee) }
}

const least = (...values: readonly bigint[]) => values.reduce((a, b) => (a < b ? a : b))
