/*
 * Talks to the venue over HTTP: reads access, account and open orders, and sends deposits,
 * withdrawals, leverage changes and invite codes. Reads go through getHelloTrade, which insists on
 * a record. Writes build a message, have it signed by sign.ts and go through postHelloTrade, which
 * separates refusals from unsure outcomes. Callers must keep these apart, since an unsure write
 * may have been carried out. The wallet's balance and the permit's nonce come from the chain
 * instead.
 */
import { getAddress, parseAbi } from 'viem'
import { readContract } from 'viem/actions'

import { evmClient } from '#chains/evm/evmClient.ts'
import { nowSeconds } from '#chains/evm/nowSeconds.ts'
import { readTokenBalance } from '#chains/evm/tokenReads.ts'
import { monadChain } from '#chains/mail/monadChain.ts'
import { HELLOTRADE } from '#config/deployment/perps.ts'
import { displayNumber } from '#lib/amounts/displayNumber.ts'
import { asList, asRecord, asText } from '#lib/asValue.ts'
import { attempt } from '#lib/attempt.ts'
import { HttpError, fetchJson } from '#lib/http/fetchJson.ts'
import { type Fetch, serviceFetch } from '#lib/http/serviceFetch.ts'
import { isRecord } from '#lib/isRecord.ts'
import { withFate } from '#lib/outcome.ts'
import { ServiceRefusal } from '#lib/ServiceRefusal.ts'
import {
  HELLOTRADE_COLLATERAL_PRECISION,
  helloTradeDepositMessage,
  helloTradeLeverageMessage,
  helloTradePermitMessage,
  helloTradeRequestMessage,
  helloTradeWithdrawalMessage,
} from '#trading/hellotrade/core/messages.ts'
import {
  type HelloTradeAccountSummary,
  type HelloTradeInstrument,
  type HelloTradeOpenOrder,
  openOrderOf,
  summaryOf,
} from '#trading/hellotrade/core/records.ts'
import type { Trader } from '#trading/perps/Trader.ts'

import { signHelloTradeAction, signHelloTradeText } from './sign.ts'

/**
 * Text that isn't JSON, such as OK, gives a record without fields, so callers can read from it
 * unchecked.
 */
const recordIn = (text: string) => asRecord(attempt(() => JSON.parse(text) as unknown))

async function getHelloTrade(path: string, fetch: Fetch = serviceFetch.route) {
  const answer = await fetchJson(HELLOTRADE.rest + path, { fetch })
  // Taken as an empty answer, null would hide positions and their stops.
  if (!isRecord(answer)) throw new TypeError(`HelloTrade ${path} gave no record.`)
  return answer
}

/** A write that got neither an answer nor a refusal throws as `unsure`. */
async function postHelloTrade(
  { fetch = serviceFetch.route }: Trader,
  path: string,
  body: object,
  headers: Record<string, string> = {},
): Promise<void> {
  let text: string
  try {
    // Kept as text, because a successful answer needn't be JSON.
    text = asText(await fetchJson(HELLOTRADE.rest + path, { fetch, body, headers, parse: String }))
  } catch (error) {
    // Without a response, or with a 5xx or a 408, the venue may have acted before the answer was
    // lost. Any other status, such as 400, is taken as its refusal.
    if (!(error instanceof HttpError) || error.status >= 500 || error.status === 408)
      throw withFate(error, 'unsure')
    throw refusal(asText(recordIn(error.text)['error']) || `${path}: HTTP ${error.status}`)
  }
  const { status, reason } = recordIn(text)
  // A refusal can also come with a success status. Whatever doesn't say Rejected counts as done,
  // even a plain OK.
  if (status === 'Rejected') throw refusal(asText(reason) || text.slice(0, 200))
}

function refusal(reason: string): Error {
  const error = new ServiceRefusal('HelloTrade', reason)
  // A browser repeats a request whose connection broke, and the venue then refuses the copy of what it has just done.
  return /nonce|duplicate/i.test(reason) ? withFate(error, 'unsure') : error
}

export async function hasHelloTradeAccess(address: string, fetch?: Fetch): Promise<boolean> {
  // A missing field counts as no access.
  return Boolean((await getHelloTrade(`/user/access-status/${address}`, fetch))['hasAppAccess'])
}

/** `null` for an account that the venue doesn't know. */
export async function fetchHelloTradeSummary(
  address: string,
  fetch?: Fetch,
): Promise<HelloTradeAccountSummary | null> {
  try {
    return summaryOf(await getHelloTrade(`/account_summary?wallet=${address}`, fetch))
  } catch (error) {
    // Other failures are passed on, so that an outage isn't mistaken for an unknown account.
    if (error instanceof HttpError && error.status === 404) return null
    throw error
  }
}

export async function fetchHelloTradeOpenOrders(
  address: string,
  fetch?: Fetch,
): Promise<HelloTradeOpenOrder[]> {
  return asList((await getHelloTrade(`/open_orders?wallet=${address}`, fetch))['orders']).map(openOrderOf)
}

export async function readHelloTradeWalletUsdc(address: string): Promise<number> {
  return displayNumber(
    await readTokenBalance(monadChain(), address, HELLOTRADE.usdc),
    HELLOTRADE_COLLATERAL_PRECISION,
  )
}

const CROSS_MARGIN = { instrument: null, marginMode: 'Cross' }
/**
 * The ERC-2612 permit counter. Each permit used raises it, so it is read anew for every deposit.
 */
const NONCES = parseAbi(['function nonces(address owner) view returns (uint256)'])

/**
 * One request carries two signatures, the token's permit and the venue's deposit, both made for
 * the same owner and amount.
 */
export async function depositHelloTradeMargin(trader: Trader, amount: string): Promise<void> {
  const owner = trader.account.evmAddress
  const [tokenNonce, seconds] = await Promise.all([
    readContract(evmClient(monadChain()), {
      abi: NONCES,
      address: HELLOTRADE.usdc,
      functionName: 'nonces',
      args: [getAddress(owner)],
    }),
    // The token judges the permit, by its network's clock.
    nowSeconds(monadChain()),
  ])
  // The chain's seconds are turned into milliseconds, the unit that Date.now() gives the other
  // messages.
  const permitSignature = await signHelloTradeAction(
    trader,
    'Permit',
    helloTradePermitMessage(owner, amount, tokenNonce, seconds * 1000),
  )
  const depositSignature = await signHelloTradeAction(
    trader,
    'Deposit',
    helloTradeDepositMessage(owner, amount, Date.now()),
  )
  await postHelloTrade(trader, '/margin/deposit', {
    amount,
    ...CROSS_MARGIN,
    permitSignature,
    depositSignature,
  })
}

export async function withdrawHelloTradeMargin(trader: Trader, amount: string): Promise<void> {
  const message = helloTradeWithdrawalMessage(trader.account.evmAddress, amount, Date.now())
  const signature = await signHelloTradeAction(trader, 'Withdrawal', message)
  await postHelloTrade(trader, '/margin/withdrawal', { amount, ...CROSS_MARGIN, signature })
}

export async function updateHelloTradeLeverage(
  trader: Trader,
  { id, symbol }: HelloTradeInstrument,
  leverage: number,
  marginMode = 'Cross',
): Promise<void> {
  const message = helloTradeLeverageMessage(trader.account.evmAddress, id, leverage, marginMode, Date.now())
  const signature = await signHelloTradeAction(trader, 'LeverageUpdate', message)
  // The message's own leverage is sent, so the body can't differ from what was signed. The body
  // names the instrument by symbol, the signed message by id.
  await postHelloTrade(trader, '/update_leverage', {
    leverage: message.leverage,
    instrument: symbol,
    marginMode,
    signature,
  })
}

const helloTradeRequestNonce = () => crypto.randomUUID()

export async function applyHelloTradeReferral(trader: Trader, code: string): Promise<void> {
  const path = '/referral/apply'
  const walletAddress = trader.account.evmAddress.toLowerCase()
  // Normalised before signing, because this same body is both signed and sent.
  const body = { code: code.trim().toUpperCase(), walletAddress }
  const nonce = helloTradeRequestNonce()
  const timestamp = Date.now()
  // The signed text covers the nonce and timestamp, so the headers below have to repeat exactly
  // these values.
  const text = helloTradeRequestMessage({ body, method: 'POST', nonce, path, timestamp, walletAddress })
  const signature = await signHelloTradeText(trader, text)
  await postHelloTrade(trader, path, body, {
    'x-signature': signature,
    'x-timestamp': String(timestamp),
    'x-nonce': nonce,
  })
}

/** `reason` is the venue's own text, or empty. */
export type HelloTradeRegion = { readonly ok: true } | { readonly ok: false; readonly reason: string }

/** A browser doesn't say why a socket was refused, so its address is asked as a page. Only a clear no counts. */
export async function checkHelloTradeRegion(fetch: Fetch = serviceFetch.route): Promise<HelloTradeRegion> {
  // wss becomes https and ws becomes http. A failure is turned into a value, because only a 403
  // matters here; anything else, even no connection at all, ends as ok.
  const answer = await fetchJson(HELLOTRADE.wsTrade.replace(/^ws/, 'http'), { fetch }).catch(
    (error: unknown) => error,
  )
  // Even a 403 blocks only if its body says region_restricted; otherwise both fields are undefined
  // and the result is ok.
  const { error, message } =
    answer instanceof HttpError && answer.status === 403 ? recordIn(answer.text) : asRecord(null)
  return error === 'region_restricted' ? { ok: false, reason: asText(message) } : { ok: true }
}
