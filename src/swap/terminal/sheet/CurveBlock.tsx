/*
 * Shows how far a launchpad's token has come along its bonding curve. The venue decides which
 * source is read, and the answer then sets the stage, the percentage and the note below the bar. A
 * graduated token reads as 100% whatever the source reports.
 */
import { Progress } from '#app/ui/Progress.tsx'
import { Tag } from '#app/ui/Tag.tsx'
import { type BondingStatus, bondingStatus } from '#portfolio/launchpads/core/bondingStatus.ts'
import type { LaunchpadVenue } from '#portfolio/launchpads/core/launchpadFor.ts'
import type { NadFunCurve } from '#portfolio/launchpads/core/nadFunToken.ts'
import { fetchNadFunToken } from '#portfolio/launchpads/fetchNadFunToken.ts'
import { fetchPumpFunCoin } from '#portfolio/launchpads/fetchPumpFunCoin.ts'
import { readNadFunCurve } from '#portfolio/launchpads/nadFunReads.ts'
import { wholeNumber } from '#portfolio/scan/core/tokenScan.ts'
import { discoverT, useDiscoverT } from '#swap/terminal/texts.ts'
import { useLoaded } from '#swap/terminal/useLoaded.ts'

type Curve = BondingStatus | NadFunCurve | null

const NEAR_GRADUATION_PCT = 80

export function CurveBlock({ venue, token }: { venue: LaunchpadVenue; token: string }) {
  const t = useDiscoverT()
  // Loading (undefined) and failure (null) both end up as null, so either way the block shows an
  // empty bar and the plain 'still' note.
  const curve = useLoaded(['curve', token], () => readCurve(venue, token).catch(() => null)) ?? null
  // A venue of kind 'amm' counts as graduated by itself, without waiting for the curve or
  // depending on it.
  const graduated = venue.kind === 'amm' || curve?.graduated === true
  const percent = graduated ? 100 : curve?.progressPct
  // With 80 as the bound, 79.9 is still 'curve' and 80 is 'near'; an unknown percentage counts as
  // 0.
  const stage = graduated ? 'graduated' : (percent ?? 0) >= NEAR_GRADUATION_PCT ? 'near' : 'curve'
  return (
    <div className="market-meter" data-stage={stage}>
      <p>
        <b>
          {venue.name}{' '}
          <Tag tone={graduated ? 'good' : undefined}>
            {t(graduated ? 'discover.bond.graduated' : 'discover.bond.onCurve')}
          </Tag>
        </b>
        {percent !== undefined && <span className="z-money">{percent.toFixed(graduated ? 0 : 1)}%</span>}
      </p>
      <Progress percent={percent ?? 0} label={venue.name} />
      <p className="z-note">{graduated ? graduatedText(venue) : progressText(venue, curve)}</p>
    </div>
  )
}

/**
 * Null means there is no progress to tell: the coin or token wasn't found, or the venue is neither
 * Pump.fun nor nad.fun's curve.
 */
async function readCurve({ name, kind }: LaunchpadVenue, address: string): Promise<Curve> {
  if (name === 'Pump.fun') {
    const coin = await fetchPumpFunCoin(address)
    return coin && bondingStatus(coin)
  }
  const token = name === 'nad.fun' && kind === 'curve' ? await fetchNadFunToken(address) : null
  return token && readNadFunCurve(token)
}

const graduatedText = ({ graduatesFrom: from }: LaunchpadVenue) =>
  from ? discoverT('discover.bond.doneFrom', { from }) : discoverT('discover.bond.done')

function progressText(venue: LaunchpadVenue, curve: Curve): string {
  if (!curve) return discoverT('discover.bond.still', { pad: venue.name })
  // Only one member of the union has solTarget, so this check also tells TypeScript that the code
  // below deals with a nad.fun curve.
  if ('solTarget' in curve) {
    const sol = { inCurve: curve.solInCurve, target: curve.solTarget, remaining: curve.solRemaining }
    return discoverT(curve.estimated ? 'discover.bond.solEst' : 'discover.bond.sol', sol)
  }
  const pct = curve.progressPct.toFixed(1)
  // Where the amount left is zero or unknown, the text gives the percentage alone.
  return curve.monToGraduate
    ? discoverT('discover.bond.nadMore', { pct, mon: wholeNumber(curve.monToGraduate) })
    : discoverT('discover.bond.nad', { pct })
}
