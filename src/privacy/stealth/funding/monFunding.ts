// MON for the mail key or a one-time address, from money outside Monad: a transfer from the person's own Monad account
// would tie the two together for everybody to see. The orders go to the service itself, past the app's backend.

import { hmac } from '@noble/hashes/hmac.js'
import { sha256 } from '@noble/hashes/sha2.js'
import { bytesToHex, utf8ToBytes } from '@noble/hashes/utils.js'

import { ONECLICK_DIRECT } from '#config/deployment/intents.ts'
import { addressOf } from '#intents/core/addressOf.ts'
import { type IntentSource, buildSources } from '#intents/core/buildSources.ts'
import { INTENT_MONAD } from '#intents/core/fixedAssets.ts'
import { intentDeadlineHours } from '#intents/core/intentChains.ts'
import type { IntentsOrder } from '#intents/core/intentsOrder.ts'
import { type IntentToken, findIntentToken } from '#intents/core/intentTokens.ts'
import { withDepositFee } from '#intents/depositFee.ts'
import { fetchIntentTokens } from '#intents/fetchIntentTokens.ts'
import { type IntentQuote, type IntentQuoteInput, intentQuote } from '#intents/intentQuote.ts'
import type { IntentsLedger } from '#intents/intentsLedger.ts'
import { openOrder } from '#intents/openOrder.ts'
import { intentsScreenT } from '#intents/screens/texts.ts'
import type { WalletAccount } from '#keyring/core/walletAccount.ts'
import { wipe } from '#lib/bytes/wipe.ts'
import { serviceFetch } from '#lib/http/serviceFetch.ts'
import type { Hex } from '#lib/encoding/hex.ts'
import { amountText } from '#lib/amounts/baseUnits.ts'
import { UserError } from '#lib/UserError.ts'
import type { ExternalHolding } from '#portfolio/core/externalHolding.ts'
import type { PortfolioRow } from '#portfolio/core/portfolio.ts'
import { walletPayer } from '#send/walletPayer.ts'
import { viewSide } from '#privacy/stealth/ownMeta.ts'
import type { StealthAccount } from '#privacy/stealth/StealthAccount.ts'

import { fundingT as t } from './texts.ts'

/** Who gets the MON. */
export interface FundingTarget {
  readonly address: Hex
  /** "your mail key". */
  readonly label: string
  /** What moving the coins there still takes. */
  readonly needWei?: bigint
  /** It only pays fees with its MON, and can't send any of it away. */
  readonly keepsMon?: boolean
}

/**
 * Finds an order's target again. The list lies open on the device, so nobody without the account's keys may find it by
 * trying the addresses of the chain.
 */
export async function fundingKey(account: StealthAccount, { address }: FundingTarget): Promise<string> {
  const { view } = await viewSide(account)
  const key = hmac(sha256, view.viewingKey, utf8ToBytes(address.toLowerCase()))
  wipe(view.viewingKey, view.mlkemSecretKey)
  return bytesToHex(key).slice(0, 24)
}

export type FundingSource = IntentSource<PortfolioRow, ExternalHolding>

export interface FundingPlan {
  readonly source: FundingSource
  readonly destination: IntentToken
  readonly amountRaw: bigint
  readonly refundTo: string
  readonly target: FundingTarget
  /** A price, which reserves nothing. */
  readonly quote: IntentQuote
}

/** The catalogue, without the backend knowing who asks. */
export const fundingTokens = (): Promise<IntentToken[]> =>
  fetchIntentTokens(serviceFetch.route, ONECLICK_DIRECT)

/** NEAR, then what else has another address than Monad has, then the EVM networks, whose address is the same. */
export function monFundingSources(
  catalogue: readonly IntentToken[],
  rows: readonly PortfolioRow[],
  holdings: readonly ExternalHolding[],
): FundingSource[] {
  const elsewhere = rows.filter(({ chainId }) => chainId !== 'monad')
  return buildSources(catalogue, elsewhere, holdings)
    .filter(({ via, token: { kind } }) =>
      via === 'row' ? kind === 'evm' || kind === 'solana' : kind === 'near',
    )
    .toSorted((a, b) => rankOf(a) - rankOf(b))
}

const rankOf = ({ via, token }: FundingSource) => (via === 'holding' ? 0 : isSameAddress(token) ? 2 : 1)

/** Anybody can see that the payment comes from the same address as the account on Monad. */
export const isSameAddress = ({ kind }: Pick<IntentToken, 'kind'>): boolean => kind === 'evm'

export function monIntentAsset(catalogue: readonly IntentToken[]): IntentToken {
  const mon = findIntentToken(catalogue, 'monad', null)
  if (!mon) throw new UserError(t('noMon'))
  const [expected] = INTENT_MONAD
  if (mon.id !== expected?.id || mon.decimals !== expected.decimals) throw new UserError(t('otherMon'))
  return mon
}

export async function quoteMonFunding(
  account: WalletAccount,
  catalogue: readonly IntentToken[],
  source: FundingSource,
  amountRaw: bigint,
  target: FundingTarget,
  signal?: AbortSignal,
): Promise<FundingPlan> {
  const { token } = source
  const destination = monIntentAsset(catalogue)
  if (source.via === 'row' && source.row.token.decimals !== token.decimals)
    throw new UserError(t('otherUnits', token))
  const refundTo = addressOf(account, token.kind)
  if (!refundTo) throw new UserError(t('noRefundAddress', { chain: token.chainName }))
  const asked = { source, destination, amountRaw, refundTo, target }
  const quote = await withDepositFee(
    quoteOf(asked, true, signal),
    walletPayer(source)?.feeOf?.({ account, amount: amountText(amountRaw, token.decimals) }),
  )
  if (quote.amountOut <= 0n) throw new UserError(intentsScreenT('noSolver'))
  return { ...asked, quote }
}

const MOST_DRIFT_PERCENT = 3n

/** Reserves a deposit address and writes the order down. Refused when it delivers over 3 % less than the reviewed price. */
export async function openMonFunding(
  ledger: IntentsLedger,
  plan: FundingPlan,
  key: string,
): Promise<IntentsOrder> {
  const { source, destination, amountRaw, refundTo, quote } = plan
  const live = await quoteOf(plan, false)
  const { depositAddress } = live
  if (!depositAddress || live.depositMemo) throw new UserError(t('noDeposit'))
  if (live.minAmountOut * 100n < quote.minAmountOut * (100n - MOST_DRIFT_PERCENT))
    throw new UserError(t('st.fund.priceMoved'), { code: 'intents-drift' })
  const trade = { origin: source.token, destination, amountRaw, refundTo, recipient: key }
  return openOrder(ledger, trade, { ...live, depositAddress })
}

function quoteOf(
  { source, destination, amountRaw, refundTo, target }: Omit<FundingPlan, 'quote'>,
  dry: boolean,
  signal?: AbortSignal,
): Promise<IntentQuote> {
  const input: IntentQuoteInput = {
    origin: source.token,
    destination,
    amountRaw,
    refundTo,
    recipient: target.address,
    deadlineHours: intentDeadlineHours(source.token.kind),
    dry,
  }
  return intentQuote(input, undefined, { noReferral: true, base: ONECLICK_DIRECT, signal })
}
