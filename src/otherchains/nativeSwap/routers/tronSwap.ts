import type { CoinSendOptions } from '#chains/sending/coinSend.ts'
import { sendSigned } from '#chains/sending/sendSigned.ts'
import { coinSendT } from '#chains/sending/texts.ts'
import { createTronContractCall, getTronTxInfo, tryTronContractCall } from '#chains/tron/tronClient.ts'
import { tronMoves } from '#chains/tron/tronMoves.ts'
import { tronPayment } from '#chains/tron/tronSend.ts'
import { assertKept } from '#chains/withDeal.ts'
import { routes } from '#config/deployment/routes.ts'
import { readTronLimits } from '#core/chains/tron/readTronContract.ts'
import { asUnits } from '#lib/amounts/asUnits.ts'
import { scaleDecimal } from '#lib/amounts/scaleDecimal.ts'
import { asList, asNumber, asRecord, asText } from '#lib/asValue.ts'
import { jsonBody } from '#lib/http/fetchReply.ts'
import type { Outcome } from '#lib/outcome.ts'
import { dealOf, type Terms } from '#lib/terms.ts'
import { UserError } from '#lib/UserError.ts'

import { TRON_MOST_FEE } from '#otherchains/nativeSwap/core/nativePairs.ts'

import { askRouter, type NativeOrder, type NativeSwapQuote, nativeTerms } from './nativeOrder.ts'

const RELAY_CHAIN_ID = 728126428
const FEE_LIMIT_SUN = scaleDecimal(TRON_MOST_FEE, 6)
/** The selectors of `approve` and `increaseAllowance`. */
const APPROVAL = /^(?:095ea7b3|39509351)/

type TronCall = Readonly<Record<'ownerHex' | 'contractHex' | 'dataHex', string>>

export async function quoteTronSwap(order: NativeOrder): Promise<NativeSwapQuote | undefined> {
  const asked = {
    user: order.from,
    recipient: order.from,
    originChainId: RELAY_CHAIN_ID,
    destinationChainId: RELAY_CHAIN_ID,
    originCurrency: order.native.id,
    destinationCurrency: order.out.id,
    amount: String(order.swapRaw),
    tradeType: 'EXACT_INPUT',
    slippageTolerance: String(order.slippageBps),
  }
  const { details, steps } = asRecord(await askRouter(order, `${routes.relay}/quote`, jsonBody(asked)))
  const { currencyOut, totalImpact } = asRecord(details)
  const outAmountRaw = asUnits(asRecord(currencyOut)['amount'])
  const call = callOf(steps, order.swapRaw)
  if (!outAmountRaw || !call) return undefined
  return {
    outAmountRaw,
    feePct: Math.abs(asNumber(asRecord(totalImpact)['percent']) ?? 0),
    execute: (options) => executeTronSwap(order, call, nativeTerms(order, outAmountRaw), options),
  }
}

function callOf(steps: unknown, swapRaw: bigint): TronCall | undefined {
  const trigger = asList(steps)
    .flatMap((step) => asList(asRecord(step)['items']))
    .map((item) => asRecord(asRecord(item)['data']))
    .find(({ type }) => type === 'TriggerSmartContract')
  const { owner_address, contract_address, data, call_value } = asRecord(trigger?.['parameter'])
  const call = {
    ownerHex: asText(owner_address),
    contractHex: asText(contract_address),
    dataHex: asText(data).toLowerCase().replace(/^0x/, ''),
  }
  const isSwap =
    Object.values(call).every(Boolean) && asUnits(call_value) === swapRaw && !APPROVAL.test(call.dataHex)
  return isSwap ? call : undefined
}

function executeTronSwap(
  order: NativeOrder,
  call: TronCall,
  terms: Terms,
  options?: CoinSendOptions,
): Promise<Outcome> {
  const { account, keyring, fetch } = order.payer
  const { contractHex, dataHex } = call
  const valued = { ...call, callValueSun: order.swapRaw }
  const dealIn = (answer: unknown) => dealOf(terms, order.from, tronMoves(answer, order.from, order.swapRaw))
  return sendSigned({
    ...options,
    plan: order,
    chain: 'tron',
    readDeal: async (hash) => dealIn(await getTronTxInfo(hash, fetch)),
    sign: async (onSigning) => {
      const [transaction, tried] = await Promise.all([
        createTronContractCall({ ...valued, feeLimitSun: FEE_LIMIT_SUN }, fetch),
        tryTronContractCall(valued, fetch),
      ])
      assertKept(dealIn(tried))
      const { raw_data_hex: rawDataHex, txID: txId } = transaction
      if (readTronLimits(rawDataHex).feeLimitSun > FEE_LIMIT_SUN)
        throw new UserError(coinSendT('unreadable', { name: 'Tron' }))
      onSigning()
      const quoted = { rawDataHex, txId, contractHex, dataHex, callValue: order.swapRaw }
      return tronPayment(transaction, await keyring.signTronContractCall(account.id, quoted), fetch)
    },
  })
}
