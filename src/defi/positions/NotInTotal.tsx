import { useQuery } from '@tanstack/react-query'
import { Fragment } from 'react'
import type { Address } from 'viem'

import { useFeaturesT } from '#app/guide/features/texts.ts'
import { usePanels } from '#app/navigation/usePanels.ts'
import { pollUnlessModal } from '#app/session/modalHolds.ts'
import { LinkButton } from '#app/ui/LinkButton.tsx'
import { activeChain } from '#chains/activeChain.ts'
import { readPayments } from '#chains/payments.ts'
import { EXIT_CHAIN } from '#defi/staking/core/exits.ts'
import { readQueue } from '#defi/staking/exit/readQueue.ts'
import type { WalletAccount } from '#keyring/core/walletAccount.ts'
import { savedStakingPools } from '#near/stake/stakingPools.ts'
import { usePendingRead } from '#send/pending/usePendingRead.ts'

import { findDeposits } from './findDeposits.ts'
import { usePositionsT } from './texts.ts'

const AGAIN_MS = 10 * 60_000

/** Says what home's total leaves out, and where it is: the money would seem to be gone. */
export function NotInTotal({ account }: { account: WalletAccount }) {
  return (
    <>
      <Unstaking account={account} />
      <Deposits account={account} />
    </>
  )
}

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

function Deposits({ account: { id, evmAddress: owner, nearAddress } }: { account: WalletAccount }) {
  const t = usePositionsT()
  const features = useFeaturesT()
  const { has, open } = usePanels()
  const payments = usePendingRead(paymentsOrNone)
  const networks = payments
    ?.filter(
      ({ accountId, use, to, end }) =>
        accountId === id && use === 'deposit' && to !== '' && end?.is === 'done',
    )
    .map(({ network }) => network)
  const hasPaidIn = networks?.some((network) => network !== 'solana')
  const { data: found } = useQuery({
    queryKey: ['deposits', owner, hasPaidIn],
    queryFn: () => findDeposits(owner as Address),
    enabled: hasPaidIn !== undefined && Boolean(owner),
    // Whoever has nothing anywhere, and puts nothing anywhere, is asked about once.
    staleTime: ({ state }) => (state.data === 'none' && !hasPaidIn ? 'static' : Infinity),
    refetchInterval: (query) => query.state.data === 'unknown' && pollUnlessModal(AGAIN_MS)(query),
    retry: false,
  })
  const shownBy = {
    // Until the venues have answered, the payments of this device tell.
    positions: found === 'some' || (found !== 'none' && hasPaidIn),
    solyield: networks?.includes('solana'),
    nearstake: savedStakingPools(nearAddress).length > 0,
  }
  const panels = (['positions', 'solyield', 'nearstake'] as const).filter((one) => shownBy[one] && has(one))
  if (panels.length === 0) return null
  return (
    <p className="z-note">
      {t('positions.notInTotal')}
      {panels.map((panel) => (
        <Fragment key={panel}>
          {' '}
          <LinkButton onClick={() => open(panel)}>{features(panel)}</LinkButton>
        </Fragment>
      ))}
    </p>
  )
}

const paymentsOrNone = () => readPayments().catch(() => [])
