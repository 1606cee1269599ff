import {
  type AptosRequest,
  buildAptosRequest,
  encodeAptosSubmission,
  getAptosGasPrice,
  getAptosLedger,
  getAptosSequence,
  getAptosTx,
  simulateAptosTx,
} from '#chains/aptos/aptosClient.ts'
import { aptosMoves } from '#chains/aptos/aptosMoves.ts'
import { APTOS_VALID_SECS, aptosPayment } from '#chains/aptos/aptosSend.ts'
import { networkNow } from '#chains/networkNow.ts'
import type { CoinSendOptions } from '#chains/sending/coinSend.ts'
import { sendSigned } from '#chains/sending/sendSigned.ts'
import { assertKept } from '#chains/withDeal.ts'
import { nativeRouters } from '#config/deployment/nativeSwaps.ts'
import { amountText } from '#lib/amounts/baseUnits.ts'
import { uiToBaseUnits } from '#lib/amounts/displayNumber.ts'
import { asList, asNumber, asRecord, asText } from '#lib/asValue.ts'
import type { Outcome } from '#lib/outcome.ts'
import { dealOf, type Terms } from '#lib/terms.ts'
import { UserError } from '#lib/UserError.ts'
import { nativeSwapT as t } from '#otherchains/nativeSwap/texts.ts'

import { askRouter, type NativeOrder, type NativeSwapQuote, nativeTerms } from './nativeOrder.ts'

const CHAIN_ID = 1
const GAS_LIMIT = 20_000n
/** Nodes refuse to simulate a valid signature, and with one they could submit what we then call unsent. */
const NO_SIGNATURE = `0x${'00'.repeat(64)}` as const

export async function quoteAptosSwap(order: NativeOrder): Promise<NativeSwapQuote | undefined> {
  const { panora } = nativeRouters
  if (!panora.key) throw new UserError(t('native.unavailable'))
  const query = new URLSearchParams({
    chainId: String(CHAIN_ID),
    fromTokenAddress: order.native.id,
    toTokenAddress: order.out.id,
    fromTokenAmount: amountText(order.swapRaw, order.native.decimals),
    toWalletAddress: order.from,
    slippagePercentage: String(order.slippageBps / 100),
  })
  const post = {
    type: 'application/json',
    body: '',
    headers: { 'x-api-key': panora.key, accept: 'application/json' },
  }
  const { quotes } = asRecord(await askRouter(order, `${panora.api}/swap?${query}`, post))
  const { txData, toTokenAmount } = asRecord(asList(quotes)[0])
  const call = asRecord(txData)
  const payload: AptosRequest['payload'] = {
    type: 'entry_function_payload',
    function: asText(call['function']),
    type_arguments: asList(call['type_arguments']).map(asText),
    arguments: asList(call['arguments']),
  }
  const outAmount = asNumber(toTokenAmount) ?? 0
  if (outAmount <= 0 || !payload.function.startsWith(`${panora.package}::`)) return undefined
  const outAmountRaw = uiToBaseUnits(outAmount, order.out.decimals)
  return {
    outAmountRaw,
    feePct: 0,
    execute: (options) => executeAptosSwap(order, payload, nativeTerms(order, outAmountRaw), options),
  }
}

function executeAptosSwap(
  order: NativeOrder,
  payload: AptosRequest['payload'],
  terms: Terms,
  options?: CoinSendOptions,
): Promise<Outcome> {
  const { account, keyring, fetch } = order.payer
  const dealIn = async (answer: unknown, isLanded: boolean) =>
    dealOf(terms, order.from, await aptosMoves(answer, { holder: order.from, isLanded }, fetch))
  return sendSigned({
    ...options,
    plan: order,
    chain: 'aptos',
    readDeal: async (hash) => dealIn(await getAptosTx(hash, fetch), true),
    sign: async (onSigning) => {
      const [sequence, gasPrice, now] = await Promise.all([
        getAptosSequence(order.from, fetch),
        getAptosGasPrice(fetch),
        networkNow(getAptosLedger(fetch).then(({ timeSecs }) => timeSecs)),
      ])
      const expiresAtSecs = now + APTOS_VALID_SECS
      const request = buildAptosRequest(order.from, payload, {
        sequence,
        maxGas: GAS_LIMIT,
        gasUnitPrice: gasPrice,
        expirySecs: expiresAtSecs,
      })
      const signingMessageHex = await encodeAptosSubmission(request, fetch)
      const intent = {
        chainId: CHAIN_ID,
        maxFeeOctas: GAS_LIMIT * gasPrice,
        expiresAtSecs,
        function: payload.function,
      }
      onSigning()
      const signed = await keyring.signAptosTx(account.id, signingMessageHex, intent)
      const tried = await simulateAptosTx(request, { ...signed, signature: NO_SIGNATURE }, fetch)
      if (!tried.success) throw new UserError(t('aptos.wouldFail', { status: tried.vmStatus.slice(0, 100) }))
      assertKept(await dealIn(tried.answer, false))
      return aptosPayment({ request, signingMessageHex, intent }, signed, fetch)
    },
  })
}
