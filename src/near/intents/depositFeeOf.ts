import { tronAddress } from '#core/chains/tron/tronAddress.ts'
import type { IntentToken } from '#intents/core/intentTokens.ts'
import type { Payer } from '#intents/payIntentsDeposit.ts'
import { keyring } from '#keyring/client/keyring.ts'
import { walletPayer } from '#send/walletPayer.ts'

import type { Source } from './readIntentsForm.ts'

/**
 * What the network takes for a deposit, before there is an order. On Tron that can be more than the deposit, and its send screen
 * comes only after.
 */
export const depositFeeOf = (source: Source): Payer['feeOf'] =>
  source.token.kind === 'tron' ? tronFeeOf(source.token) : walletPayer(source)?.feeOf

const tronFeeOf =
  ({ contract, decimals, symbol }: IntentToken): Payer['feeOf'] =>
  async ({ account, amount: amountText }) => {
    const { prepareTronSend, trxToSun } = await import('#chains/tron/tronSend.ts')
    // Each order has an address of its own. One that has never held the token makes the payment twice as dear.
    const to = tronAddress(crypto.getRandomValues(new Uint8Array(20)))
    const token = contract === null ? undefined : { contract, decimals, symbol }
    const { feeUi, usualFeeUi = feeUi } = await prepareTronSend({ account, keyring, to, amountText }, token)
    return { chainId: 'tron', about: trxToSun(usualFeeUi), most: trxToSun(feeUi) }
  }
