/*
 * Draws up to three notes beneath the total: a stake on its way out, dollars waiting in a sale,
 * and deposits at other venues. Each note has its own queries and draws nothing when it has
 * nothing to tell, so one that fails doesn't hold up the others. The last two also read the
 * payment history of this device, which decides whether a venue is asked at all and what is
 * assumed until it answers.
 */
import { useQuery } from '@tanstack/react-query'
import { Fragment } from 'react'
import type { Address } from 'viem'

import { usePanelName } from '#app/guide/features/panelNames.ts'
import { usePanels } from '#app/navigation/usePanels.ts'
import { pollUnlessModal } from '#app/session/modalHolds.ts'
import { useSettingsStore } from '#app/settings/settings.ts'
import { LinkButton } from '#app/ui/LinkButton.tsx'
import { activeChain } from '#chains/activeChain.ts'
import { type Payment, readPayments } from '#chains/payments.ts'
import { EXIT_CHAIN } from '#defi/staking/core/exits.ts'
import { readQueue } from '#defi/staking/exit/readQueue.ts'
import type { WalletAccount } from '#keyring/core/walletAccount.ts'
import { savedStakingPools } from '#near/stake/stakingPools.ts'
import { LAST_KNOWN_MS } from '#portfolio/core/unreadHoldings.ts'
import { usePendingRead } from '#send/pending/usePendingRead.ts'
import {
  type EscrowOrder,
  escrowOrdersKey,
  isOpenCashOut,
  orderOf,
} from '#send/ramps/cashOut/escrowOrders.ts'

import {
  type Deposits as FoundDeposits,
  findCashOuts,
  findDeposits,
  findNearStakes,
  findSolanaDeposits,
} from './findDeposits.ts'
import { usePositionsT } from './texts.ts'

/**
 * Ten minutes, or 600,000 ms. It is both the stale time and the polling interval, and `CashOuts`
 * also uses it as the leeway for a late index, so changing it moves all three.
 */
const AGAIN_MS = 10 * 60_000

/** Says what home's total leaves out, and where it is: the money would seem to be gone. */
export function NotInTotal({ account }: { account: WalletAccount }) {
  return (
    <>
      <Unstaking account={account} />
      <CashOuts account={account} />
      <Deposits account={account} />
    </>
  )
}

/**
 * Tells of one exit, the first in the queue, and its `isReady` picks both the sentence and the
 * link. The link hands that exit's symbol to the panel.
 */
function Unstaking({ account: { evmAddress: owner } }: { account: WalletAccount }) {
  const t = usePositionsT()
  const { open } = usePanels()
  const { data: [first] = [] } = useQuery({
    // Read anew with all other exits after each request and claim.
    queryKey: ['stake-exits', 'queue', owner],
    queryFn: () => readQueue(activeChain(EXIT_CHAIN), owner as Address),
    enabled: Boolean(owner),
    staleTime: AGAIN_MS,
    refetchInterval: pollUnlessModal(AGAIN_MS),
    retry: false,
  })
  // The same silence covers an empty queue, one still being read and a first read that failed.
  if (!first) return null
  return (
    <p className="z-note">
      {t(first.isReady ? 'positions.unstaked' : 'positions.unstaking')}{' '}
      <LinkButton onClick={() => open('stakeexit', { initialAsset: first.symbol })}>
        {t(first.isReady ? 'positions.claim' : 'positions.queue')}
      </LinkButton>
    </p>
  )
}

/** Dollars in the escrow of an order that nobody has bought yet, whichever device made it. */
function CashOuts({ account: { id, evmAddress: owner } }: { account: WalletAccount }) {
  const t = usePositionsT()
  const { has, open } = usePanels()
  const isPrivate = useSettingsStore((settings) => settings.privacyMode)
  // While this is undefined the query below stays off, so Peer isn't asked before the history has
  // told whether something was posted.
  const payments = usePendingRead(paymentsOrNone)
  /** From any device, once the history has told of it. */
  const posted = payments?.filter((payment) => payment.accountId === id && isOpenCashOut(payment)) ?? []
  // After a failed refresh `orders` keeps the last good answer. The checks below therefore compare
  // times and don't rely on the error alone.
  const { data: orders, ...read } = useQuery({
    queryKey: escrowOrdersKey(owner),
    queryFn: () => findCashOuts(owner as Address),
    // Peer knows whoever sells there. In privacy mode nobody else is named to it.
    enabled: owner !== '' && has('cashout') && payments !== undefined && (posted.length > 0 || !isPrivate),
    staleTime: AGAIN_MS,
    // Polling goes on while there is something to wait for: a posted order, a failed read or an
    // open order. Otherwise the result is false and the query rests.
    refetchInterval: (query) =>
      (posted.length > 0 || query.state.status === 'error' || hasOpen(query.state.data)) &&
      pollUnlessModal(AGAIN_MS)(query),
    retry: false,
  })
  // Peer's index may be a moment behind an order that was just posted.
  const isNew = (payment: Payment) =>
    payment.at > read.dataUpdatedAt - AGAIN_MS && orders && !orderOf(payment, orders)
  // With an answer from 12:00, an order posted at 11:52 that it doesn't list still counts as
  // waiting, since 11:52 is later than 11:50; one from 11:45 doesn't. Without any answer `isNew`
  // can't hold, and the check for a failed read below decides. There `dataUpdatedAt` is 0, so a
  // first failure is already past the limit.
  if (hasOpen(orders) || posted.some(isNew))
    return (
      <p className="z-note">
        {t('positions.selling')}{' '}
        <LinkButton onClick={() => open('cashout')}>{t('positions.order')}</LinkButton>
      </p>
    )
  // Whoever never sold there has nothing to miss.
  if (posted.length > 0 && read.isError && read.errorUpdatedAt - read.dataUpdatedAt > LAST_KNOWN_MS)
    return <p className="z-note">{t('positions.unreadable', { venue: 'Peer' })}</p>
  // Also reached while the first read is under way, or when a refresh failed but the last answer
  // is still recent enough.
  return null
}

/**
 * The default lets a missing answer pass as no open orders.
 */
const hasOpen = (orders: readonly EscrowOrder[] = []) => orders.some(({ isOpen }) => isOpen)

/**
 * Asks three groups of venues, by EVM, Solana and NEAR address, and links to the panel of each
 * that seems to hold something.
 */
function Deposits({ account }: { account: WalletAccount }) {
  const t = usePositionsT()
  const nameOf = usePanelName()
  const { has, open } = usePanels()
  const payments = usePendingRead(paymentsOrNone)
  // Only this account's finished deposits count. While the history is unread the result stays
  // undefined, and not an empty list, which is how `useDeposits` tells "not known yet" from "paid
  // in nowhere".
  const networks = payments
    ?.filter(
      (payment) =>
        payment.accountId === account.id &&
        payment.use === 'deposit' &&
        payment.to !== '' &&
        payment.end?.is === 'done',
    )
    .map(({ network }) => network)
  // NEAR goes by the pools saved for the address and not by payments, so this is known at once.
  const hasStaked = savedStakingPools(account.nearAddress).length > 0
  // The keys are also panel ids: they are passed to `has`, `open` and `nameOf` below. All three
  // hooks run on every render, and panels that can't be opened are dropped afterwards, because
  // hooks may not be called conditionally.
  const shownBy = {
    positions: useDeposits(
      account.evmAddress,
      networks?.some((network) => network !== 'solana'),
      (owner) => findDeposits(owner as Address),
    ),
    solyield: useDeposits(account.solanaAddress, networks?.includes('solana'), findSolanaDeposits),
    nearstake: useDeposits(account.nearAddress, hasStaked, findNearStakes),
  }
  const panels = (['positions', 'solyield', 'nearstake'] as const).filter((one) => shownBy[one] && has(one))
  if (panels.length === 0) return null
  return (
    <p className="z-note">
      {t('positions.notInTotal')}
      {panels.map((panel) => (
        <Fragment key={panel}>
          {' '}
          <LinkButton onClick={() => open(panel)}>{nameOf(panel)}</LinkButton>
        </Fragment>
      ))}
    </p>
  )
}

/** Until the venues have answered, what this device knows tells: `hasPaidIn`. */
function useDeposits(
  owner: string,
  hasPaidIn: boolean | undefined,
  find: (owner: string) => Promise<FoundDeposits>,
): boolean {
  // `hasPaidIn` is part of the key, so a first deposit starts a new query and an earlier `none`
  // isn't taken for its answer.
  const { data: found } = useQuery({
    queryKey: ['deposits', owner, hasPaidIn],
    queryFn: () => find(owner),
    enabled: hasPaidIn !== undefined && owner !== '',
    // Whoever has nothing anywhere, and puts nothing anywhere, is asked about once.
    staleTime: ({ state }) => (state.data === 'none' && !hasPaidIn ? 'static' : Infinity),
    // `some` and `none` are settled; `unknown` is the one answer that is asked for again.
    refetchInterval: (query) => query.state.data === 'unknown' && pollUnlessModal(AGAIN_MS)(query),
    retry: false,
  })
  // `some` shows the link and `none` hides it, even after a deposit, since the money may have been
  // withdrawn. With `unknown` or no answer yet, `hasPaidIn` decides.
  return found === 'some' || (found !== 'none' && hasPaidIn === true)
}

/**
 * A history that can't be read counts as an empty one, so the venues are still asked.
 */
const paymentsOrNone = () => readPayments().catch(() => [])
