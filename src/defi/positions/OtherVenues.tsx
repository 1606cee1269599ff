import type { Address } from 'viem'

import type { PlainPanelId } from '#app/navigation/PanelArgs.ts'
import { usePanels } from '#app/navigation/usePanels.ts'
import { Row } from '#app/ui/Row.tsx'
import { Rows } from '#app/ui/Rows.tsx'
import { Section } from '#app/ui/Section.tsx'
import { activeChain } from '#chains/activeChain.ts'
import { EULER_VAULTS, type EulerMarketEntry } from '#config/deployment/lending.ts'
import { LIQUIDITY_CHAIN } from '#config/deployment/liquidity.ts'
import { lendingKeys } from '#config/storageKeys/lending.ts'
import { isOpenStrategy } from '#defi/earn/core/earnRecords.ts'
import { fetchEarnStrategies } from '#defi/earn/earnClient.ts'
import { fetchPendleMarkets, pendleHoldings } from '#defi/fixedYield/pendleClient.ts'
import { readLendLoops } from '#defi/lending/loops/positions/readLoopPositions.ts'
import { readNeverlandLoops } from '#defi/lending/loops/positions/readNeverlandLoops.ts'
import { readCurvance } from '#defi/lending/markets/curvance/readCurvanceUser.ts'
import { readEuler } from '#defi/lending/markets/euler/readEulerAccount.ts'
import { pastedVaults } from '#defi/lending/markets/screens/usePastedVaults.ts'
import { useLbPositions } from '#defi/liquidity/book/useLbPositions.ts'
import { listPositions } from '#defi/liquidity/range/listPositions.ts'
import type { WalletAccount } from '#keyring/core/walletAccount.ts'

import { usePositionsT } from './texts.ts'
import { useVenue, venueOf } from './useVenue.ts'
import { VenueNews } from './VenueCard.tsx'

interface Count {
  readonly count: number
  readonly isWhole: boolean
}

const whole = ({ length }: readonly unknown[]): Count => ({ count: length, isWhole: true })

async function countLoops(owner: Address): Promise<Count> {
  const reads = await Promise.allSettled([readLendLoops(owner), readNeverlandLoops(owner)])
  const known = reads.flatMap((read) => (read.status === 'fulfilled' ? [read.value] : []))
  return { count: known.flat().length, isWhole: known.length === reads.length }
}

async function countPendle(owner: Address): Promise<Count> {
  const { holdings, isWhole } = await pendleHoldings(activeChain('monad'), owner, await fetchPendleMarkets())
  return { count: holdings.length, isWhole }
}

async function countEuler(owner: Address): Promise<Count> {
  const pasted = pastedVaults<EulerMarketEntry>(lendingKeys.pastedEulerVaults, 'borrowVault', EULER_VAULTS)
  const { state } = await readEuler(owner, pasted)
  const positions = [...state.positions.values()]
  return {
    count: positions.filter(({ shares, debtRaw }) => shares > 0n || debtRaw > 0n).length,
    isWhole: !positions.some(({ unread }) => unread),
  }
}

async function countCurvance(owner: Address): Promise<Count> {
  const { user } = await readCurvance(owner)
  const tokens = [...(user?.markets.values() ?? [])].flatMap((market) => [...market.tokens.values()])
  return {
    count: tokens.filter(({ shares, debtRaw }) => shares > 0n || debtRaw > 0n).length,
    isWhole: user !== undefined,
  }
}

const countEarn = async (owner: Address) => whole((await fetchEarnStrategies(owner)).filter(isOpenStrategy))
const countRanges = async (owner: Address) => whole(await listPositions(activeChain(LIQUIDITY_CHAIN), owner))

function useCount(
  name: string,
  panel: PlainPanelId,
  owner: Address,
  read: (owner: Address) => Promise<Count>,
) {
  return {
    panel,
    ...useVenue(
      name,
      owner,
      () => read(owner),
      ({ isWhole }) => isWhole,
    ),
  }
}

/** Venues whose positions take a screen of their own: only how many are open, and the way there. */
export function OtherVenues({ account }: { account: WalletAccount }) {
  const t = usePositionsT()
  const { has, open } = usePanels()
  const owner = account.evmAddress as Address
  // Its card is silent when it can't be read.
  const bins = venueOf('LFJ', useLbPositions(account))
  const counted = [
    useCount(t('positions.more.loops'), 'loop', owner, countLoops),
    useCount('Euler', 'lend2', owner, countEuler),
    useCount('Curvance', 'lend2', owner, countCurvance),
    useCount('Earn', 'earn', owner, countEarn),
    useCount('Pendle', 'pendle', owner, countPendle),
    useCount('Uniswap v4', 'univ4lp', owner, countRanges),
  ].filter(({ panel }) => has(panel))
  const venues = [bins, ...counted]
  const used = counted.filter(({ held }) => held?.count)
  if (used.length === 0 && venues.every(({ state }) => state === 'read')) return null
  return (
    <Section title={t('positions.more.title')}>
      <div className="z-group">
        {used.length > 0 && (
          <Rows>
            {used.map(({ name, panel, held }) => (
              <Row
                key={name}
                name={name}
                note={t('positions.more.open', { count: held?.count ?? 0 })}
                go={t('positions.manage')}
                onClick={() => open(panel)}
              />
            ))}
          </Rows>
        )}
        <VenueNews venues={venues} />
      </div>
    </Section>
  )
}
