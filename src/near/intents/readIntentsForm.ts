/*
 * Derives everything the swap form shows from the raw fields, the wallet's accounts, the token
 * catalogue and the sources. The source is settled first, since it decides which destinations
 * remain and how many decimals the amount may have; the destination then decides who can receive.
 * A trade comes out only when all the parts are there. Nothing is stored, so the same fields can
 * read differently once balances or the catalogue change.
 */
import { canSendToken } from '#core/chains/canSendToken.ts'
import { leavesNoFee, spendableAfterReserve } from '#core/chains/gasReserve.ts'
import { addressOf } from '#intents/core/addressOf.ts'
import { asksForMemo } from '#intents/core/asksForMemo.ts'
import { heldCoinOf, type IntentSource } from '#intents/core/buildSources.ts'
import type { IntentToken } from '#intents/core/intentTokens.ts'
import type { IntentTrade } from '#intents/openOrder.ts'
import type { WalletAccount } from '#keyring/core/walletAccount.ts'
import { amountText, parseAmount } from '#lib/amounts/baseUnits.ts'
import type { IntentsPrefill } from '#near/panelArgs.ts'
import type { ExternalHolding } from '#portfolio/core/externalHolding.ts'
import type { PortfolioRow } from '#portfolio/core/portfolio.ts'

import { isIntentRecipient } from '#intents/isIntentRecipient.ts'

export type Source = IntentSource<PortfolioRow, ExternalHolding>

/**
 * What somebody chose or typed, as it was entered. A key or id that is absent, or that no longer
 * matches anything, falls back to a default when the form is read.
 */
export interface IntentsFields {
  readonly sourceKey?: string | undefined
  readonly destinationId?: string
  /** 'max' follows the balance, which another payment may have changed without being read yet. */
  readonly amount: string
  readonly delivery: 'mine' | 'external'
  readonly accountId?: string
  readonly address: string
  readonly noMemoFor?: string | undefined
  readonly route: 'standard' | 'confidential'
  /** The key of the source that the acknowledgement was ticked for. */
  readonly agreedFor?: string | undefined
}

/**
 * The order of the lists matters: the first source, and the first account able to receive, are the
 * last resort when nothing else matches.
 */
export interface FormContext {
  readonly account: WalletAccount
  readonly accounts: readonly WalletAccount[]
  readonly catalogue: readonly IntentToken[]
  readonly sources: readonly Source[]
  readonly initial: IntentsPrefill | undefined
}

export function readIntentsForm(fields: IntentsFields, context: FormContext) {
  const source = sourceOf(fields, context)
  // Takes the coin being sent out of the choice, by comparing token ids with the source's key.
  const destinations = context.catalogue.filter(({ id }) => id !== source?.key)
  const destination = destinationOf(destinations, fields, context)
  const delivery = deliveryOf(destination, fields, context)
  // A refund goes to the open account's own address on the source's chain. If that is empty, there
  // is no trade.
  const refundTo = source ? addressOf(context.account, source.token.kind) : ''
  const amount =
    source && fields.amount === 'max' ? amountText(mostOf(source), source.token.decimals) : fields.amount
  // `parseAmount` gives a bigint or a word for what is wrong. Any word counts as 0 below, which
  // rules out a trade, while 'tooFine' is also reported by itself.
  const parsed = source ? parseAmount(amount, source.token.decimals) : 'empty'
  const amountRaw = typeof parsed === 'bigint' ? parsed : 0n
  // An amount above the balance does not prevent a trade here. `isOver` and `leavesNoFee` tell of
  // that separately, and the caller has to look at them.
  const trade: IntentTrade | undefined =
    source && destination && amountRaw > 0n && refundTo && delivery.isRecipient
      ? {
          origin: source.token,
          destination,
          amountRaw,
          refundTo,
          recipient: delivery.recipient,
          confidentiality: fields.route === 'confidential' ? 'basic' : 'public',
        }
      : undefined
  // The acknowledgement is compared with the key of the present source, so it lapses as soon as
  // another coin is sent.
  return {
    source,
    destinations,
    destination,
    ...delivery,
    refundTo,
    /** What the field shows. */
    amount,
    amountRaw,
    trade,
    isTooFine: parsed === 'tooFine',
    isOver: source !== undefined && amountRaw > source.raw,
    leavesNoFee: source !== undefined && leavesNoFee(heldCoinOf(source), amountRaw),
    isAgreed: source !== undefined && fields.agreedFor === source.key,
  }
}

/** All of it but the network fee, which the deposit needs on top. */
const mostOf = (source: Source): bigint => spendableAfterReserve(heldCoinOf(source))

/**
 * An explicit choice wins, then the prefill's symbol on its chain, then that symbol on any chain,
 * then the first source. USDC on 'mars' thus becomes the first USDC held. The result is undefined
 * only without sources.
 */
function sourceOf({ sourceKey }: IntentsFields, { sources, initial }: FormContext): Source | undefined {
  const named = sources.filter(({ token }) => hasSymbol(token, initial?.from))
  return (
    sources.find(({ key }) => key === sourceKey) ??
    named.find(({ token }) => isOnChain(token, initial?.fromChain)) ??
    named[0] ??
    sources[0]
  )
}

function destinationOf(
  tokens: readonly IntentToken[],
  { destinationId }: IntentsFields,
  { initial }: FormContext,
) {
  // A null contract marks the chain's own coin. MON is missing from the list when it is the
  // source, which is when NEAR becomes the default.
  const coinOf = (chain: string) =>
    tokens.find(({ chainId, contract }) => chainId === chain && contract === null)
  return (
    tokens.find(({ id }) => id === destinationId) ??
    tokens.find((token) => isMeant(token, initial)) ??
    coinOf('monad') ??
    coinOf('near')
  )
}

function deliveryOf(
  destination: IntentToken | undefined,
  fields: IntentsFields,
  { account, accounts }: FormContext,
) {
  if (!destination)
    return {
      receivers: [],
      receiver: undefined,
      recipient: '',
      isRecipient: false,
      isOneWay: false,
      memo: undefined,
    }
  const { kind } = destination
  // An account without an address of this kind can't receive the coin, so it isn't offered.
  const receivers = accounts.filter((one) => addressOf(one, kind) !== '')
  const withId = (wanted: string | undefined) => receivers.find(({ id }) => id === wanted)
  // The chosen account comes first, then the open one, then whichever can receive.
  const receiver = withId(fields.accountId) ?? withId(account.id) ?? receivers[0]
  // NEAR account names are in lower case, so 'Mira.NEAR' is read as 'mira.near'. Elsewhere the
  // case stays as typed, because it can be part of the address, as in an EVM checksum.
  const typed = kind === 'near' ? fields.address.trim().toLowerCase() : fields.address.trim()
  const recipient = fields.delivery === 'external' ? typed : receiver ? addressOf(receiver, kind) : ''
  // It would be in the wallet for good.
  const isOneWay = fields.delivery === 'mine' && !canSendToken(kind, destination.contract)
  const isRecipient = !isOneWay && isIntentRecipient(kind, recipient)
  return { receivers, receiver, recipient, isRecipient, isOneWay, memo: asksForMemo(kind, fields) }
}

/**
 * An absent symbol matches no token, so an empty prefill chooses nothing by name.
 */
export const hasSymbol = ({ symbol }: IntentToken, wanted: string | undefined) =>
  symbol.toLowerCase() === wanted?.trim().toLowerCase()

/** Whether a proposal is to end in this coin. */
export const isMeant = (token: IntentToken, initial: IntentsPrefill | undefined) =>
  hasSymbol(token, initial?.to) && isOnChain(token, initial?.toChain)

/**
 * Without a hint every chain matches, since every name includes the empty string. A part of the
 * name is enough, so 'ether' finds Ethereum, and several chains can match one hint.
 */
function isOnChain({ chainId, blockchain, chainName }: IntentToken, hint = ''): boolean {
  const wanted = hint.trim().toLowerCase()
  return wanted === chainId || wanted === blockchain || chainName.toLowerCase().includes(wanted)
}
