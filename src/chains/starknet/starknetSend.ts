import { assertDecimals } from '#chains/agreedDecimals.ts'
import type { CoinSendOptions } from '#chains/sending/coinSend.ts'
import { typedAmount } from '#chains/typedAmount.ts'
import {
  feltToHex,
  looksLikeStarknetAddress,
  normalizeStarknetAddr,
  sameStarknetAddr,
} from '#core/chains/starknet/starknetAddressText.ts'
import { isStrk, STARKNET_TOKENS, type StarknetAsset } from '#core/chains/starknet/starknetTokens.ts'
import type { StarknetCall } from '#core/chains/starknet/starknetTransaction.ts'
import { unsent } from '#lib/outcome.ts'
import { payOnce } from '#lib/payOnce.ts'
import { UserError } from '#lib/UserError.ts'

import { executeStarknetPlan, type StarknetOutcome } from './executeStarknetPlan.ts'
import {
  lacksStrk,
  prepareStarknetCalls,
  starknetAccountOf,
  type StarknetCallPlan,
  type StarknetPayer,
} from './prepareStarknetCalls.ts'
import { getStarknetTokenBalance, starknetDecimals } from './starknetReads.ts'
import { starknetT as t } from './texts.ts'

export interface StarknetTransferRequest extends StarknetPayer {
  readonly token: StarknetAsset
  readonly to: string
  readonly amountText: string
  /** The whole balance, whatever `amountText` says; of STRK, less the most that the fee may be. */
  readonly sendMax?: boolean
}

export interface StarknetTransferPlan extends StarknetCallPlan {
  readonly toAddress: string
  readonly token: StarknetAsset
  readonly amountRaw: bigint
}

/** Checks a payment and fixes its amount and fee for the review. Signs nothing. */
export async function prepareStarknetTransfer({
  token,
  to,
  amountText,
  sendMax,
  ...payer
}: StarknetTransferRequest): Promise<StarknetTransferPlan> {
  if (!looksLikeStarknetAddress(to)) throw new UserError(t('err.badAddress'))
  // As it was given: the review says more of an address that may have lost its end.
  const toAddress = to.trim()
  const { address } = await starknetAccountOf(payer)
  if (sameStarknetAddr(toAddress, address)) throw new UserError(t('err.toSelf'))
  const [balance] = await Promise.all([
    getStarknetTokenBalance(token.address, address, payer.fetch),
    assertDecimals(token, starknetDecimals(token, payer.fetch)),
  ])
  const amountRaw = sendMax ? balance : typedAmount(amountText, token.decimals)
  if (amountRaw <= 0n) throw new UserError(t('err.amount'))
  if (amountRaw > balance) throw new UserError(t('err.notEnough', { symbol: token.symbol }))

  const callsFor = (amount: bigint) => [transferCall(token, toAddress, amount)]
  const paysFee = isStrk(token.address)
  if (!sendMax || !paysFee) {
    const plan = await prepareStarknetCalls(payer, callsFor(amountRaw), paysFee ? amountRaw : 0n)
    return { ...plan, toAddress, token, amountRaw }
  }
  // The fee doesn't depend on the amount, and a dry run of everything would leave nothing to pay it with.
  const probe = await prepareStarknetCalls(payer, callsFor(1n))
  const rest = balance - probe.maxFeeFri
  if (rest <= 0n) throw lacksStrk('err.needStrk', probe.maxFeeFri)
  return { ...probe, calls: callsFor(rest), strkOut: rest, toAddress, token, amountRaw: rest }
}

/** Plans and pays STRK in one go, for a deposit that was reviewed elsewhere. Never throws. */
export function sendStarknetStrk(
  request: Omit<StarknetTransferRequest, 'token' | 'sendMax'>,
  { intent, ...options }: CoinSendOptions & { readonly intent?: object } = {},
): Promise<StarknetOutcome> {
  return payOnce(intent, () =>
    prepareStarknetTransfer({ ...request, token: STARKNET_TOKENS.STRK }).then(
      (plan) => executeStarknetPlan(plan, options),
      unsent,
    ),
  )
}

/** A u256 is two felts, the low half first. */
function transferCall(token: StarknetAsset, to: string, amount: bigint): StarknetCall {
  return {
    to: normalizeStarknetAddr(token.address),
    entrypoint: 'transfer',
    calldata: [normalizeStarknetAddr(to), feltToHex(BigInt.asUintN(128, amount)), feltToHex(amount >> 128n)],
  }
}
