/*
 * Takes one payment out of a vault from the form to the network. A review turns the form's fields,
 * or a plan made earlier, into a `VaultSpend`; acting on it searches with that plan, signs and
 * sends. Both kinds of review share one `plan` step, and a ref that is set just before asking
 * tells them apart. Making, finding and dropping plans goes through `plans`, which takes them one
 * at a time. The vault is refreshed afterwards, so the screen follows what its keys hold.
 */
import { useEffect, useRef, useState } from 'react'

import { Declined } from '#app/ui/flow/flow.ts'
import { keepPayment } from '#chains/payments.ts'
import { usePaymentFlow } from '#chains/repeat/usePaymentFlow.tsx'
import { assertFreeVaultAddress } from '#chains/utxo/assertFreeVaultAddress.ts'
import type { PqbtcPlan } from '#core/pq/bitcoin/vaultRecords.ts'
import { keyring } from '#keyring/client/keyring.ts'
import { displayNumber } from '#lib/amounts/displayNumber.ts'
import type { Done, OnProgress, Outcome } from '#lib/outcome.ts'
import { fundedVaultCoins } from '#pq/bitcoin/chain/fundedVaultCoins.ts'
import type { PqbtcKeyView } from '#pq/bitcoin/chain/PqbtcVaultView.ts'
import type { PqbtcSendRequest } from '#pq/bitcoin/PqbtcSendRequest.ts'
import type { GrindProgress, GrindResult } from '#pq/bitcoin/search/GrindProgress.ts'
import { PqbtcCancelled } from '#pq/bitcoin/search/PqbtcCancelled.ts'
import { runPqbtcSearch } from '#pq/bitcoin/search/runPqbtcSearch.ts'
import { forgetSearchProgress } from '#pq/bitcoin/search/searchProgress.ts'
import { buildPlanRequest } from '#pq/bitcoin/spend/buildPlanRequest.ts'
import { spendPqbtcPlan, type VaultSpend } from '#pq/bitcoin/spend/spendPqbtcPlan.ts'

import { readSpendFields, type SpendFields } from './spendFields.ts'
import { usePaidRequest } from './usePaidRequest.ts'
import type { Vault } from './useVault.ts'
import { type PlanRef, vaultPlans } from './vaultPlans.ts'
import { vaultProblem } from './vaultWords.ts'

/** What runs on the device right now. */
export type SearchPhase = { at: 'search'; progress?: GrindProgress } | { at: 'sign' }

export interface SpendDone extends Done {
  readonly found: GrindResult
}

export type VaultSpending = ReturnType<typeof useVaultSpend>

export function useVaultSpend(vault: Vault, request: PqbtcSendRequest | undefined) {
  const { handle, source, view, network, refresh } = vault
  const [fields, setFields] = useState<SpendFields>({
    to: request?.to ?? '',
    amount: request?.amount ?? '',
    isMax: false,
    feeRate: '',
    isOtherLevel: false,
  })
  const [phase, setPhase] = useState<SearchPhase>({ at: 'search' })
  const coins = view ? fundedVaultCoins(view) : []
  const read = readSpendFields(fields, coins, network, vault.suggestedRate, request !== undefined)

  const { paid, tell } = usePaidRequest(request, view)
  // Judged by the plan's own output and not by the form, because a resumed plan may pay someone
  // else. Without a request the right side is undefined, so nothing counts as asked.
  const isAsked = ({ toAddress }: VaultSpend) => toAddress === request?.to.trim()
  const paymentOf = (spend: VaultSpend) => ({
    ...paidOut(spend),
    accountId: vault.account.id,
    payer: vault.account.id,
    ...(isAsked(spend) && { use: 'swap' as const, gets: request?.gets }),
  })

  const [plans] = useState(() => vaultPlans(vault.account.id, handle))
  /** The next review is of what this key has planned, not of the form. */
  const resumed = useRef<PqbtcKeyView>(undefined)
  const search = useRef<AbortController>(undefined)
  // Leaving the screen aborts a search that still runs.
  useEffect(() => () => search.current?.abort(), [])

  // Gives undefined while the form isn't ready; `plan` turns that into a decline without words.
  const planForm = async (signal: AbortSignal): Promise<PqbtcPlan | undefined> => {
    if (!view || !read || read.problem) return undefined
    const { pick, changeLevel } = read
    const { to, amount, feeRate } = read.form
    if (amount === undefined) return undefined
    // The key ring knows this vault's own used addresses, but not those of the wallet's other accounts.
    if (network === 'mainnet') await assertFreeVaultAddress({ keyring }, to.trim())
    // None of the three reads needs another, so they run together. If one fails, no plan is made.
    const [held, shown, previousTxHex] = await Promise.all([
      vault.readHeld(),
      vault.readShown(),
      source.txHex(pick.coin.txid),
    ])
    const wish = { to, amount, feeRate, changeLevel, previousTxHex, shown }
    return plans.make(buildPlanRequest(view, pick, wish, held), signal)
  }

  const flow = usePaymentFlow<VaultSpend, SpendDone>({
    // Coins of a test network aren't in the list.
    pays: (spend) => (network === 'mainnet' ? paymentOf(spend) : undefined),
    plan: async (signal) => {
      // Read and cleared before the first await, so a resume that fails can't steer the next
      // review away from the form.
      const key = resumed.current
      resumed.current = undefined
      try {
        const plan = await (key ? plans.find(key) : planForm(signal))
        refresh()
        if (!plan) return new Declined('')
        const { level, index } = plan
        // Level and index come from the plan, so the address is right for a resumed plan too,
        // whatever the form says now.
        const { address } = await handle.lock({ network, level, index })
        const pay = plan.outputs.find((output) => output.role === 'pay')
        return { plan, from: address, toAddress: pay?.address ?? '' }
      } catch (error) {
        return new Declined(vaultProblem(error))
      }
    },
    act: async (spend, onProgress, assertNew) => {
      // Kept in the ref, where `stopSearch` and the unmount effect reach it.
      const controller = (search.current = new AbortController())
      setPhase({ at: 'search' })
      try {
        // Checked before the search as well, so that no long search starts for a payment that is
        // already too late.
        await vault.assertInTime(spend.toAddress)
        const found = await runPqbtcSearch(handle, spend.plan, {
          signal: controller.signal,
          onProgress: (progress) => setPhase({ at: 'search', progress }),
        })
        setPhase({ at: 'sign' })
        // The search can take longer than a transfer waits.
        await vault.assertInTime(spend.toAddress)
        // Comes after the search, as close to sending as possible, since much can happen while it
        // runs.
        await assertNew()
        const outcome = await send(spend, found, onProgress)
        return outcome.is === 'unsent' ? new Declined(vaultProblem(outcome.error)) : outcome
      } catch (error) {
        // The plan stays, and so does what was searched through.
        return new Declined(error instanceof PqbtcCancelled ? '' : vaultProblem(error))
      } finally {
        refresh()
      }
    },
  })

  const send = async (spend: VaultSpend, found: GrindResult, onProgress: OnProgress) => {
    // The one place where a sent payment is booked: the key is noted as taken, the search progress
    // is forgotten and the request hears the hash. Other outcomes pass through unchanged. It
    // serves both the immediate outcome and one that `checkStatus` learns later.
    const finish = <Ended extends { is: string }>(ended: Ended | Done): Ended | SpendDone => {
      if (!isDone(ended)) return ended
      const taken = { spendTxid: ended.hash, spendConfirmed: false, isTaken: true } as const
      vault.note(spend.plan.keyId, { state: 'sending', ...taken })
      forgetSearchProgress(spend.plan)
      if (isAsked(spend)) tell(ended.hash)
      return { ...ended, found }
    }
    const pay = (told: OnProgress) => spendPqbtcPlan(handle, source, spend, found, told)
    const sent = await (network === 'mainnet'
      ? keepPayment(paymentOf(spend), onProgress, pay)
      : pay(onProgress))
    // The vault follows its spends, and the last page says itself when a block has this one.
    const outcome: Outcome = sent.is === 'unsure' && sent.onItsWay ? { is: 'done', hash: sent.hash } : sent
    if (outcome.is !== 'unsure') return finish(outcome)
    // Told without a hash, as it's still open whether the payment went out. If a later check says
    // done, `finish` tells it again with the hash.
    if (isAsked(spend)) tell()
    const checkStatus = async () => {
      const later = await outcome.checkStatus()
      return later && finish(later)
    }
    return { ...outcome, checkStatus }
  }

  // The key is noted as free only once the cancel went through. If that throws, the note is
  // skipped, the refresh still happens and the caller gets the error.
  const drop = async (plan: PlanRef) => {
    try {
      await plans.drop(plan)
      vault.note(plan.keyId, { state: 'funded' })
    } finally {
      refresh()
    }
  }

  return {
    fields,
    change: (changed: Partial<SpendFields>) => setFields((before) => ({ ...before, ...changed })),
    coins,
    read,
    /** A payment that was made for the same request on an earlier visit. */
    paid,
    phase,
    /** Whether it pays whom another screen named, and nobody typed. */
    isAsked,
    stopSearch: () => search.current?.abort(),
    flow: {
      ...flow,
      /** Back to the form, which makes a plan of its own. */
      back: () => {
        // Not awaited, so the form is back at once. A new plan asked for right away still waits
        // for this cancel, because `plans` works in turn.
        if (flow.now.at === 'reviewing') drop(flow.now.plan.plan).catch(console.error)
        flow.back()
      },
    },
    drop,
    /** Reviews what was planned earlier. */
    resume: (key: PqbtcKeyView) => {
      // In other states nothing is asked, so the ref has to stay empty, or a later review of the
      // form would pick up this key. It is set before `ask`, whose plan step reads it.
      if (flow.now.at !== 'writing') return
      resumed.current = key
      flow.ask()
    },
  }
}

/** As the list of payments has it, where home finds it until a block has it. */
function paidOut({ plan, toAddress: to }: VaultSpend) {
  // Counted in satoshis, with 8 decimals to a bitcoin: 150,000 is 0.0015 BTC. A plan without a
  // `pay` output counts as 0.
  const raw = BigInt(plan.outputs.find(({ role }) => role === 'pay')?.value ?? 0)
  return { network: 'bitcoin', to, coin: { address: 'native', symbol: 'BTC' }, amount: displayNumber(raw, 8) }
}

const isDone = (ended: { is: string }): ended is Done => ended.is === 'done'
