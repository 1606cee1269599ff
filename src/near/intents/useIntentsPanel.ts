/*
 * Holds the state behind the swap panel and leads it from the form to an order or an error.
 * Catalogue, balances and written fields are combined into a form on each render; its trade is
 * quoted with the network fee, and `create` turns trade and quote into an order. What was written
 * is kept apart from what is read, so that an amount can be left out while its coin is missing.
 * The source is pinned once all balances are in, or at the first change.
 */
import { useQuery } from '@tanstack/react-query'
import { useState } from 'react'

import { useWalletStore } from '#app/session/useWalletStore.ts'
import { switchOnNetwork } from '#app/settings/switchOnNetwork.ts'
import { useTrackedOrders } from '#app/storage/useTrackedOrders.ts'
import type { Trouble } from '#app/ui/flow/flow.ts'
import { useQuote } from '#app/ui/flow/useQuote.ts'
import { useRun } from '#app/ui/useRun.ts'
import { buildSources } from '#intents/core/buildSources.ts'
import { type IntentsOrder, orderId } from '#intents/core/intentsOrder.ts'
import { previewWithFee } from '#intents/depositFee.ts'
import { intentTokensQuery } from '#intents/fetchIntentTokens.ts'
import { intentsLedger } from '#intents/intentsLedger.ts'
import { openOrder, reserveTrade } from '#intents/openOrder.ts'
import type { WalletAccount } from '#keyring/core/walletAccount.ts'
import { normalizeAmountText } from '#lib/amounts/amountInput.ts'
import type { IntentsPrefill } from '#near/panelArgs.ts'
import type { Portfolio } from '#portfolio/core/portfolio.ts'
import { useSpendableHoldings } from '#send/coins/useSpendableHoldings.ts'
import { useHomePrices } from '#send/rules/useHomePrices.ts'
import { usePayee } from '#send/rules/usePayee.ts'

import { depositFeeOf } from './depositFeeOf.ts'
import { quoteFailure } from './quoteFailure.ts'
import { type IntentsFields, hasSymbol, isMeant, readIntentsForm, type Source } from './readIntentsForm.ts'

/**
 * An order keeps the source it was made from, because the form behind it can move on to another
 * coin.
 */
type Step =
  | { at: 'form' }
  | { at: 'error'; problem: Trouble }
  | {
      at: 'order'
      order: IntentsOrder
      source: Source | undefined
      isNew: boolean
      /** What the form showed of the network fee. */
      mostFee?: bigint | undefined
    }

export type IntentsPanelState = ReturnType<typeof useIntentsPanel>

export function useIntentsPanel(
  account: WalletAccount,
  portfolio: Portfolio | undefined,
  initial: IntentsPrefill | undefined,
) {
  const catalogue = useQuery(intentTokensQuery)
  const holdings = useSpendableHoldings(account)
  const accounts = useWalletStore((wallet) => wallet.accounts)
  const ledger = intentsLedger(account)
  const { orders = [] } = useTrackedOrders(ledger)
  const [step, setStep] = useState<Step>({ at: 'form' })
  // The prefill's amount is taken on the first render only. The source is left open until it is
  // chosen or pinned below.
  const [written, setFields] = useState<IntentsFields>({
    amount: normalizeAmountText(initial?.amount),
    delivery: 'mine',
    address: '',
    route: 'standard',
  })

  const tokens = catalogue.data ?? []
  const sources = buildSources(tokens, portfolio?.rows ?? [], holdings.data ?? [])
  // An amount is for the coins that it was written or proposed for, and no others.
  const isStray = written.sourceKey
    ? !sources.some(({ key }) => key === written.sourceKey)
    : (initial?.from && !sources.some(({ token }) => hasSymbol(token, initial.from))) ||
      (initial?.to && !tokens.some((token) => isMeant(token, initial)))
  // Only the reading loses the amount. `written` keeps it until the next change, so a balance that
  // is gone for a moment doesn't erase it.
  const fields = isStray ? { ...written, amount: '' } : written
  const form = readIntentsForm(fields, { account, accounts, catalogue: tokens, sources, initial })
  const { source, trade, destination } = form
  // Once everything is read, no price that moves swaps the coin before somebody's eyes.
  const isRead = !holdings.isLoading && portfolio && !portfolio.pendingChains
  // Sets state while rendering, which React answers by rendering again at once. It can't loop,
  // because the key it writes makes the condition false.
  if (source && isRead && !isStray && !written.sourceKey) setFields({ ...written, sourceKey: source.key })
  const { notesOn, party } = usePayee(account)
  const { priceOf, coinPriceOf } = useHomePrices(account)
  // A payee is looked up only for a typed address that is valid on the destination's chain. An own
  // account needs no such notes.
  const paid = destination &&
    fields.delivery === 'external' &&
    form.isRecipient && {
      network: destination.chainId,
      networkName: destination.chainName,
      to: form.recipient,
      coin: destination.contract ?? 'native',
    }
  const refusal = paid ? notesOn(paid).find(({ missing }) => missing) : undefined
  // Nobody lacks a fee because of an amount that they don't have: the field says so.
  const isHeld = !form.isOver && !form.leavesNoFee
  // Quotes are asked for only while the form is open, 600 ms after the last change. The fee is
  // left out when the amount isn't covered, since the deposit couldn't be prepared from that
  // balance.
  const preview = useQuote(
    step.at === 'form' ? trade : undefined,
    (asked, signal) =>
      previewWithFee(asked, account, source && isHeld ? depositFeeOf(source) : undefined, signal),
    { debounceMs: 600 },
  )
  // Balances that arrive later reorder the sources, and must not swap the coin under a typed amount.
  const change = (changed: Partial<IntentsFields>) =>
    setFields((before) => ({ ...before, ...(isStray && { amount: '' }), sourceKey: source?.key, ...changed }))

  const creating = useRun()
  const create = () =>
    creating.run(async () => {
      // Without a trade and its quote there is nothing to order, and the run ends without a
      // message.
      if (!trade || !preview.quote) return
      try {
        // The trade is reserved before the order is opened. If either step fails, the error step
        // is shown and no network is switched on.
        const order = await openOrder(ledger, trade, await reserveTrade(trade, preview.quote))
        if (fields.delivery !== 'external' && destination) switchOnNetwork(destination.chainId)
        // The highest fee is copied from the quote now, because leaving the form ends the preview.
        setStep({ at: 'order', order, source, isNew: true, mostFee: preview.quote.depositFee?.most })
      } catch (error) {
        setStep({ at: 'error', problem: quoteFailure(error, trade, 'ni.cantCreate') })
      }
    })

  // The tracked copy of an order is preferred, as its state can have moved on. Until the list has
  // it, the one in the step is shown.
  const stored = (order: IntentsOrder) => orders.find((one) => orderId(one) === orderId(order)) ?? order
  // Another account of the same wallet is also 'mine', but the balances at hand belong to the open
  // account alone.
  const isOwn = fields.delivery === 'mine' && form.receiver?.id === account.id
  return {
    catalogue,
    sources,
    ledger,
    orders,
    fields,
    form,
    /** Whoever gets it at a typed address, or why nobody can. */
    payee: paid && !refusal ? party(paid) : undefined,
    refusal,
    priceOf,
    coinPriceOf,
    preview,
    /** Of the account, where it receives the coins itself. */
    home: isOwn ? { portfolio, others: holdings.data ?? [] } : undefined,
    change,
    create,
    isReadingBalances: holdings.isLoading || !portfolio,
    isCreating: creating.busy,
    step: step.at === 'order' ? { ...step, order: stored(step.order) } : step,
    // Opens an order that exists already, so it isn't new and has no fee from the form to show.
    show: (order: IntentsOrder, from: Source | undefined) =>
      setStep({ at: 'order', order, source: from, isNew: false }),
    back: () => {
      // After an order the amount and the acknowledgement are cleared, so the same swap isn't one
      // press away. After an error they stay, ready for another attempt.
      if (step.at === 'order') change({ amount: '', agreedFor: undefined })
      setStep({ at: 'form' })
    },
  }
}
