import { algorandAddressOf } from '#chains/algorandType.ts'
import {
  amountOf,
  type CoinPayer,
  type CoinSendOptions,
  type CoinSendPlan,
  type CoinSendRequest,
  partiesOf,
} from '#chains/sending/coinSend.ts'
import { afterRefused, type PaidPlan, sendSigned } from '#chains/sending/sendSigned.ts'
import { coinSendT as t } from '#chains/sending/texts.ts'
import { typedAmount } from '#chains/typedAmount.ts'
import { isValidAlgorandAddress } from '#core/chains/algorand/algorandAddress.ts'
import type { AlgorandKeyType, AlgorandTransfer } from '#keyring/core/signRequests.ts'
import { amountText } from '#lib/amounts/baseUnits.ts'
import { displayNumber } from '#lib/amounts/displayNumber.ts'
import type { Outcome } from '#lib/outcome.ts'
import { UserError } from '#lib/UserError.ts'

import {
  ALGO,
  ALGORAND_ASA_MIN_BALANCE,
  ALGORAND_BASE_MIN_BALANCE,
  type AlgorandAccount,
  algorandSpendable,
  getAlgorandAccount,
  isOptedIn,
} from './algorandAccount.ts'
import { getAlgorandAsset } from './algorandAssets.ts'
import {
  algorandValidUntilMs,
  findAlgorandTxn,
  getAlgorandParams,
  submitAlgorandTxns,
} from './algorandClient.ts'

export interface AlgorandAssetChoice {
  /** 0 is ALGO. */
  readonly assetId: bigint
  readonly accountType?: AlgorandKeyType | undefined
}

export interface AlgorandSendPlan extends CoinSendPlan, AlgorandAssetChoice, PaidPlan {
  /** microALGO: what the review shows is what is signed. */
  readonly fee: bigint
  readonly feeUi: number
}

export async function prepareAlgorandSend(
  { assetId, accountType = 'pera' }: AlgorandAssetChoice,
  request: CoinSendRequest,
): Promise<AlgorandSendPlan> {
  const { account, fetch } = request
  const parties = partiesOf(
    { ...request, to: request.to.toUpperCase() },
    { name: 'Algorand', from: algorandAddressOf(account, accountType), isValid: isValidAlgorandAddress },
  )
  if (parties.toAddress === parties.from) throw new UserError(t('toSelf'))
  const [sender, { fee }, receiver, asset] = await Promise.all([
    getAlgorandAccount(parties.from, fetch),
    getAlgorandParams(fetch),
    getAlgorandAccount(parties.toAddress, fetch),
    assetId === 0n ? undefined : getAlgorandAsset(assetId, fetch),
  ])
  const coin = asset ? { symbol: asset.unitName || asset.name, decimals: asset.decimals } : ALGO
  const all = asset ? (holdingOf(sender, assetId)?.amount ?? 0n) : algorandSpendable(sender, fee)
  const amount = request.sendMax ? all : typedAmount(request.amountText, coin.decimals)
  checkAlgorandSend({
    sender,
    assetId,
    amount,
    fee,
    receiverOptedIn: !asset || holdingOf(receiver, assetId) !== undefined,
    receiverEmpty: receiver.amount === 0n,
  })
  return afterRefused('algorand', {
    ...parties,
    ...amountOf(amount, coin),
    assetId,
    accountType,
    fee,
    feeUi: displayNumber(fee, ALGO.decimals),
    says: [assetId, amount, fee].join(' '),
  })
}

export interface AlgorandSendFacts {
  readonly sender: AlgorandAccount
  readonly assetId: bigint
  readonly amount: bigint
  readonly fee: bigint
  readonly receiverOptedIn: boolean
  readonly receiverEmpty: boolean
}

/** Throws the first reason for which the network would refuse the transfer. */
export function checkAlgorandSend({ sender, assetId, amount, fee, ...receiver }: AlgorandSendFacts): void {
  if (sender.authAddr) throw new UserError(t('algorand.rekeyed'))
  if (amount <= 0n) throw new UserError(t('tooLittle'))
  if (assetId === 0n) {
    if (amount > algorandSpendable(sender, fee))
      throw new UserError(t('algorand.minBalance', { min: amountText(sender.minBalance, ALGO.decimals) }))
    if (receiver.receiverEmpty && amount < ALGORAND_BASE_MIN_BALANCE)
      throw new UserError(t('algorand.newAccount'))
    return
  }
  const holding = holdingOf(sender, assetId)
  if (!holding) throw new UserError(t('algorand.notHeld'))
  if (holding.frozen) throw new UserError(t('algorand.frozen'))
  if (amount > holding.amount) throw new UserError(t('algorand.notEnoughAsset'))
  if (algorandSpendable(sender, 0n) < fee) throw new UserError(t('algorand.noFee'))
  if (!receiver.receiverOptedIn) throw new UserError(t('algorand.receiverNotOptedIn'))
}

const holdingOf = ({ holdings }: AlgorandAccount, assetId: bigint) =>
  holdings.find((one) => one.assetId === assetId)

export function executeAlgorandSend(plan: AlgorandSendPlan, options?: CoinSendOptions): Promise<Outcome> {
  const { assetId, amountRaw: amount, fee } = plan
  const what = assetId === 0n ? ({ kind: 'pay' } as const) : ({ kind: 'axfer', assetId } as const)
  return sendTransfer(plan, { ...what, amount, fee }, options)
}

/** An address takes an asset only after this. null when it has opted in already; throws why it can't. */
export async function optInAlgorandAsset(
  payer: CoinPayer,
  { assetId, accountType = 'pera' }: AlgorandAssetChoice,
  options?: CoinSendOptions,
): Promise<Outcome | null> {
  const { account, fetch } = payer
  const from = algorandAddressOf(account, accountType)
  if (!from) throw new UserError(t('noAddress', { name: 'Algorand' }))
  if (await isOptedIn(from, assetId, fetch)) return null
  const [own, { fee }] = await Promise.all([getAlgorandAccount(from, fetch), getAlgorandParams(fetch)])
  if (own.authAddr) throw new UserError(t('algorand.rekeyed'))
  if (algorandSpendable(own, 0n) < fee + ALGORAND_ASA_MIN_BALANCE)
    throw new UserError(t('algorand.optInFunds'))
  const optIn = { kind: 'optin', assetId, amount: 0n, fee } as const
  const plan = { payer, from, toAddress: from, accountType, says: [assetId, fee].join(' ') }
  return sendTransfer(plan, optIn, options)
}

function sendTransfer(
  plan: PaidPlan & Pick<AlgorandSendPlan, 'payer' | 'accountType'>,
  transfer: Pick<AlgorandTransfer, 'kind' | 'assetId' | 'amount' | 'fee'>,
  options: CoinSendOptions | undefined,
): Promise<Outcome> {
  const { account, keyring, fetch } = plan.payer
  return sendSigned({
    ...options,
    plan,
    chain: 'algorand',
    sign: async (onSigning) => {
      const params = await getAlgorandParams(fetch)
      const validUntilMs = algorandValidUntilMs(params)
      onSigning()
      const fields = { ...params, ...transfer, receiver: plan.toAddress }
      const { signed, txId } = await keyring.signAlgorandTransfer(account.id, fields, plan.accountType)
      return {
        hash: txId,
        validUntilMs,
        submit: () => submitAlgorandTxns([signed], fetch),
        lookUp: () => findAlgorandTxn(txId, params.lastValid, fetch),
      }
    },
  })
}
