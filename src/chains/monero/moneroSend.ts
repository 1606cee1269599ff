import {
  amountOf,
  type CoinSendOptions,
  type CoinSendPlan,
  type CoinSendRequest,
  partiesOf,
} from '#chains/sending/coinSend.ts'
import { sendSigned } from '#chains/sending/sendSigned.ts'
import { coinSendT as t } from '#chains/sending/texts.ts'
import { sendingT } from '#chains/texts.ts'
import { typedAmount } from '#chains/typedAmount.ts'
import { isValidMoneroAddress } from '#core/chains/monero/moneroAddress.ts'
import { mostMoneroFee } from '#core/chains/monero/mostMoneroFee.ts'
import type { MoneroSendParams, MoneroSendResult, MoneroServers } from '#keyring/core/signRequests.ts'
import { amountText } from '#lib/amounts/baseUnits.ts'
import { uiToBaseUnits } from '#lib/amounts/displayNumber.ts'
import type { Outcome } from '#lib/outcome.ts'
import { UserError } from '#lib/UserError.ts'

import { MONERO_DECIMALS } from './getMoneroBalance.ts'
import { findMoneroTx } from './moneroServers.ts'

export const MONERO_PRIORITIES = [1, 2, 3, 4] as const
export type MoneroPriority = (typeof MONERO_PRIORITIES)[number]

/** In XMR, for a payment of one or two coins at the network's lowest rate. The steps are the library's. */
export const MONERO_USUAL_FEES: Readonly<Record<MoneroPriority, number>> = {
  1: 0.00003,
  2: 0.00016,
  3: 0.0008,
  4: 0.032,
}

/** Three coins cost about twice as much as one. */
const SPREAD = 2

export interface MoneroSendRequest extends CoinSendRequest {
  /** What can be spent: the amount of a sweep, before its fee. */
  readonly spendableRaw: bigint
  readonly priority: MoneroPriority
  readonly servers: MoneroServers
  /** In XMR, where an earlier try has shown what the fee is. */
  readonly knownFee?: number | undefined
}

export interface MoneroSendPlan extends CoinSendPlan {
  readonly order: MoneroSendParams
}

/**
 * The fee is known only once the transaction is built, which happens after the review. One above the plan's isn't paid, but
 * shown in the next.
 */
export function prepareMoneroSend(request: MoneroSendRequest): MoneroSendPlan {
  const { account, sendMax: sweep = false, amountText: typed, spendableRaw, priority, servers } = request
  const likelyFee = request.knownFee ?? MONERO_USUAL_FEES[priority]
  const parties = partiesOf(request, {
    name: 'Monero',
    from: account.moneroAddress,
    isValid: isValidMoneroAddress,
  })
  const amount = sweep ? spendableRaw : typedAmount(typed, MONERO_DECIMALS)
  if (amount <= 0n) throw new UserError(t('enterAmount'))
  // The key ring would take such a fee for a server's lie.
  const fee = uiToBaseUnits(likelyFee, MONERO_DECIMALS)
  if (fee > mostMoneroFee(sweep ? amount : amount + fee))
    throw new UserError(t('monero.feeShare', { fee: likelyFee }), { code: 'fee-share' })
  return {
    ...parties,
    ...amountOf(amount, { symbol: 'XMR', decimals: MONERO_DECIMALS }),
    feeUi: request.knownFee ?? likelyFee * SPREAD,
    order: {
      ...servers,
      destination: parties.toAddress,
      amountXmr: amountText(amount, MONERO_DECIMALS),
      sweep,
      priority,
    },
  }
}

/** On its way once a server has the transaction. */
export function executeMoneroSend(
  plan: MoneroSendPlan,
  { onSigned, ...options }: CoinSendOptions & { onSigned?: (sent: MoneroSendResult) => void } = {},
): Promise<Outcome> {
  const { payer, order } = plan
  const { account, keyring, fetch } = payer
  return sendSigned({
    ...options,
    plan,
    chain: 'monero',
    sign: async (onSigning) => {
      const viewer = await keyring.getMoneroViewCredentials(account.id)
      onSigning()
      const sent = await keyring.signMonero(account.id, order)
      onSigned?.(sent)
      if (Number(sent.feeXmr) > plan.feeUi)
        throw new UserError(sendingT('dearerThanShown'), { code: 'dearer' })
      return {
        hash: sent.txHash,
        slowBlocks: true,
        submit: () => keyring.relayMonero(account.id, sent.txHash, order),
        lookUp: () => findMoneroTx(sent.txHash, viewer, order, fetch),
      }
    },
  })
}
