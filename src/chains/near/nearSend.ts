import { NoFeeCoin } from '#app/i18n/FeeShort.ts'
import type { BroadcastRequest } from '#chains/broadcastAndFollow.ts'
import { typedAmount } from '#chains/typedAmount.ts'
import { isImplicitNearAccount, isValidNearAccount } from '#core/chains/near/nearAccountId.ts'
import { ftTransfer, storageDeposit } from '#core/chains/near/nearActions.ts'
import {
  NEAR_DECIMALS,
  NEAR_FT_TRANSFER_GAS,
  NEAR_MIN_ACCOUNT_YOCTO,
  NEAR_TRANSFER_GAS,
  NEAR_YOCTO,
  nearUpfrontYocto,
} from '#core/chains/near/nearCosts.ts'
import type { NearToken } from '#core/chains/near/nearTokens.ts'
import type { NearAction } from '#core/chains/near/nearTransaction.ts'
import { UserError } from '#lib/UserError.ts'

import { getNearReservePrice } from './getNearReservePrice.ts'
import { nearAccountExists, readNearBalance } from './nearAccountReads.ts'
import { type NearKeyChoice, type NearPayer, nearAddressOf, pickNearSigningKey } from './nearKeys.ts'
import { assertNearDecimals } from './nearTokenMeta.ts'
import { getNearStorageBalance, getNearStorageMin, nearStorageDepositFor } from './nearTokenReads.ts'
import { type NearOutcome, sendNearActions } from './sendNearActions.ts'
import { nearT as t } from './texts.ts'

const CREATE_ACCOUNT_GAS = 8_400_000_000_000n
/** 0.007 NEAR. */
const CREATE_ACCOUNT_YOCTO = (7n * NEAR_YOCTO) / 1000n

export interface NearSendRequest extends NearPayer {
  readonly to: string
  readonly amountText: string
  /** All spendable NEAR less the fee, whatever `amountText` says. Not for tokens. */
  readonly sendMax?: boolean
  readonly token?: NearToken | undefined
}

export interface NearSendPlan extends Transfer {
  readonly payer: NearPayer
  /** The fee was worked out for this key. */
  readonly key: NearKeyChoice
  readonly toAccount: string
  readonly symbol: string
  readonly decimals: number
}

interface Transfer {
  readonly receiverId: string
  readonly actions: readonly NearAction[]
  readonly amountRaw: bigint
  /** The most that the sender pays beyond NEAR that it sends: gas and deposits. */
  readonly feeYocto: bigint
  readonly createsAccount: boolean
  readonly registersRecipient: boolean
  readonly storageDepositYocto: bigint
}

interface Facts {
  readonly toAccount: string
  readonly recipientExists: boolean
  readonly spendableYocto: bigint
  readonly gasPrice: bigint
  readonly signatureYocto: bigint
}

/** Checks a payment and fixes its amount and fee for the review. Signs nothing. */
export async function prepareNearSend(request: NearSendRequest): Promise<NearSendPlan> {
  const { account, keyring, fetch, token } = request
  const toAccount = request.to.trim().toLowerCase()
  if (!isValidNearAccount(toAccount)) throw new UserError(t('badAccount'))
  const [{ spendableYocto }, { key, signatureGas }, gasPrice, recipientExists] = await Promise.all([
    readNearBalance(nearAddressOf(account), fetch),
    pickNearSigningKey(request),
    getNearReservePrice(fetch),
    nearAccountExists(toAccount, fetch),
    token && assertNearDecimals(token, fetch),
  ])
  const facts = {
    toAccount,
    recipientExists,
    spendableYocto,
    gasPrice,
    signatureYocto: signatureGas * gasPrice,
  }
  const transfer = token ? await planTokenTransfer(request, token, facts) : planCoinTransfer(request, facts)
  const { symbol, decimals } = token ?? { symbol: 'NEAR', decimals: NEAR_DECIMALS }
  return { ...transfer, payer: { account, keyring, fetch }, key, toAccount, symbol, decimals }
}

/** Pays a plan once. Nonce and block hash are read now, so a plan doesn't go stale during its review. */
export function executeNearSend(
  plan: NearSendPlan,
  options: Omit<BroadcastRequest, 'sign' | 'intent'> = {},
): Promise<NearOutcome> {
  const { payer, key, receiverId, actions } = plan
  return sendNearActions({ ...payer, ...options, key, receiverId, actions, intent: plan })
}

function planCoinTransfer({ amountText, sendMax }: NearSendRequest, facts: Facts): Transfer {
  const { toAccount, spendableYocto, gasPrice, signatureYocto } = facts
  const createsAccount = !facts.recipientExists
  if (createsAccount && !isImplicitNearAccount(toAccount)) throw new UserError(t('noNamedAccount'))
  const feeYocto =
    signatureYocto +
    (createsAccount ? CREATE_ACCOUNT_GAS * gasPrice + CREATE_ACCOUNT_YOCTO : NEAR_TRANSFER_GAS * gasPrice)
  const amountRaw = sendMax ? spendableYocto - feeYocto : typedAmount(amountText, NEAR_DECIMALS)
  if (amountRaw <= 0n) throw new UserError(t('noAmountAfterFee'))
  if (amountRaw + feeYocto > spendableYocto) throw new UserError(t('insufficient'))
  if (createsAccount && amountRaw < NEAR_MIN_ACCOUNT_YOCTO) throw new UserError(t('firstDeposit'))
  return {
    receiverId: toAccount,
    actions: [{ kind: 'transfer', deposit: amountRaw }],
    amountRaw,
    feeYocto,
    createsAccount,
    registersRecipient: false,
    storageDepositYocto: 0n,
  }
}

async function planTokenTransfer(
  { amountText, fetch }: NearSendRequest,
  { contractId, symbol, decimals }: NearToken,
  { toAccount, recipientExists, spendableYocto, gasPrice, signatureYocto }: Facts,
): Promise<Transfer> {
  if (!recipientExists) throw new UserError(t('noRecipient'))
  const amountRaw = typedAmount(amountText, decimals)
  if (amountRaw <= 0n) throw new UserError(t('noAmount'))
  const registersRecipient = !(await getNearStorageBalance(contractId, toAccount, fetch))
  const deposit = registersRecipient
    ? nearStorageDepositFor(await getNearStorageMin(contractId, fetch), symbol)
    : 0n
  const feeYocto =
    signatureYocto +
    nearUpfrontYocto(NEAR_FT_TRANSFER_GAS, 1n, gasPrice) +
    (registersRecipient ? nearUpfrontYocto(NEAR_FT_TRANSFER_GAS, deposit, gasPrice) : 0n)
  if (feeYocto > spendableYocto)
    throw new NoFeeCoin(t('noFee'), { network: 'near', missing: feeYocto - spendableYocto })
  return {
    receiverId: contractId,
    actions: [
      ...(registersRecipient ? [storageDeposit(toAccount, deposit)] : []),
      ftTransfer(toAccount, amountRaw),
    ],
    amountRaw,
    feeYocto,
    createsAccount: false,
    registersRecipient,
    storageDepositYocto: deposit,
  }
}
