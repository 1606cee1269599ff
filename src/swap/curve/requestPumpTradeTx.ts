// A coin on pump.fun's curve has no pool, so an outside service builds its trades. Nothing here checks what comes back:
// `pumpFunTrades.ts` has it verified before it is signed.

import { launchpads } from '#config/deployment/launchpads.ts'
import type { NetworkFee } from '#core/chains/networkFee.ts'
import { displayNumber } from '#lib/amounts/displayNumber.ts'
import { asRecord, asText } from '#lib/asValue.ts'
import { decodeBase64Loose } from '#lib/encoding/decodeBase64Loose.ts'
import { fetchJson, HttpError } from '#lib/http/fetchJson.ts'
import { type Fetch, serviceFetch } from '#lib/http/serviceFetch.ts'
import { UserError } from '#lib/UserError.ts'
import { PUMP_FUN_DECIMALS } from '#portfolio/launchpads/core/pumpFunCoin.ts'

import { curveT as t } from './texts.ts'

export const PUMP_SLIPPAGE_PCT = 12
const PRIORITY_FEE_SOL = 0.00005
/** In lamports, with the signature. The fallback chooses a priority of its own. */
export const PUMP_NETWORK_FEE: NetworkFee = { about: 55_000n, most: 200_000n }
const TIMEOUT_MS = 10_000

export interface PumpTradeRequest {
  /** The trader, who also pays the network fee. */
  readonly publicKey: string
  readonly action: 'buy' | 'sell'
  readonly mint: string
  /** Lamports for a buy, the coin's base units for a sell. */
  readonly amountRaw: bigint
  readonly slippagePct?: number
  readonly priorityFeeSol?: number
}

export const buildPumpFunBuyTx = (trade: Omit<PumpTradeRequest, 'action'>): Promise<Uint8Array> =>
  requestPumpTradeTx({ ...trade, action: 'buy' })

export const buildPumpFunSellTx = (trade: Omit<PumpTradeRequest, 'action'>): Promise<Uint8Array> =>
  requestPumpTradeTx({ ...trade, action: 'sell' })

export async function requestPumpTradeTx(
  request: PumpTradeRequest,
  fetch: Fetch = serviceFetch.route,
): Promise<Uint8Array> {
  const { action, amountRaw } = request
  if (amountRaw <= 0n) throw new UserError(t(`pump.amount.${action}`))
  try {
    return await askTradeBuilder(request, fetch)
  } catch (cause) {
    if (!(cause instanceof HttpError)) return requestPumpTradeFallback(request, fetch)
    // The builder's refusal says more than the fallback's.
    return requestPumpTradeFallback(request, fetch).catch(() => {
      const { status } = cause
      throw new UserError(status === 400 ? t('pump.noMarket') : t(`pump.failed.${action}`, { status }), {
        cause,
      })
    })
  }
}

async function askTradeBuilder(request: PumpTradeRequest, fetch: Fetch): Promise<Uint8Array> {
  const { publicKey, action, mint, amountRaw } = request
  const response = await fetch(`${launchpads.pumpTradeBuilder}/api/trade-local`, {
    method: 'POST',
    headers: { 'content-type': 'application/json', accept: 'application/octet-stream' },
    signal: AbortSignal.timeout(TIMEOUT_MS),
    body: JSON.stringify({
      publicKey,
      action,
      mint,
      // The API takes a JSON number. That is exact up to 15 digits, which covers a coin's whole supply.
      amount: displayNumber(amountRaw, action === 'buy' ? 9 : PUMP_FUN_DECIMALS),
      denominatedInSol: String(action === 'buy'),
      slippage: request.slippagePct ?? PUMP_SLIPPAGE_PCT,
      priorityFee: request.priorityFeeSol ?? PRIORITY_FEE_SOL,
      pool: 'auto',
    }),
  })
  if (!response.ok) throw new HttpError(response.status, await response.text().catch(() => ''))
  return new Uint8Array(await response.arrayBuffer())
}

async function requestPumpTradeFallback(request: PumpTradeRequest, fetch: Fetch): Promise<Uint8Array> {
  const body = {
    wallet: request.publicKey,
    type: request.action.toUpperCase(),
    mint: request.mint,
    inAmount: String(request.amountRaw),
    slippageBps: String(Math.round((request.slippagePct ?? PUMP_SLIPPAGE_PCT) * 100)),
    priorityFeeLevel: 'medium',
  }
  const answer = await fetchJson(`${launchpads.pumpTradeFallback}/pump-fun/swap`, { fetch, body }).catch(
    (cause: unknown) => {
      if (!(cause instanceof HttpError)) throw cause
      throw new UserError(t('pump.fallbackFailed', { status: cause.status }), { cause })
    },
  )
  const transaction = asText(asRecord(answer)['tx'])
  if (!transaction) throw new UserError(t('pump.noTransaction'))
  return decodeBase64Loose(transaction)
}
