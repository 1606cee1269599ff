/*
 * Shows what an owner lends and borrows on Aave together with deposits in Morpho vaults, as one
 * card over two venues. The two are read apart, so the rows of one can be drawn while the other is
 * still awaited or has failed. `loanSummary` splits the Aave positions into supplies and borrows
 * and gives the sums; the vaults are added below them as rows of the same list. The figures above
 * and the yearly line beneath speak of the Aave loan alone.
 */
import { renderRichText } from '#app/i18n/renderRichText.tsx'
import { Figures } from '#app/ui/Figures.tsx'
import { Money } from '#app/ui/Money.tsx'
import { Row } from '#app/ui/Row.tsx'
import { Rows } from '#app/ui/Rows.tsx'
import { Signed } from '#app/ui/Signed.tsx'
import { type AavePosition, isPartlyRead, readAaveAccount } from '#defi/lending/markets/aave/aaveReads.ts'
import { fmtApy, fmtUsd } from '#defi/lending/markets/core/figures.ts'
import { fmtHealth, healthTone } from '#defi/lending/markets/core/health.ts'
import { AssetMark } from '#defi/lending/markets/screens/AssetMark.tsx'
import { formatFineAmount } from '#lib/format/amount.ts'
import { formatGain } from '#lib/format/usd.ts'

import { loanSummary } from './loanSummary.ts'
import { readVaultDeposits } from './readVaultDeposits.ts'
import { usePositionsT } from './texts.ts'
import { useVenue } from './useVenue.ts'
import { VenueCard } from './VenueCard.tsx'

/**
 * Turns the words of `healthTone` into those of `Money`. The tone `none` has no entry here, so it
 * has to be ruled out before the lookup, as the card does.
 */
const HEALTH_TONES = { safe: 'good', warn: 'wait', danger: 'bad' } as const

export function LendingCard({ owner }: { owner: string }) {
  const t = usePositionsT()
  // The last function decides whether the answer is complete: an account that was read in part is
  // held to be not whole, though its positions can still be drawn.
  const aave = useVenue(
    'Aave',
    owner,
    () => readAaveAccount(owner),
    (loan) => !isPartlyRead(loan),
  )
  const morpho = useVenue(
    'Morpho',
    owner,
    () => readVaultDeposits(owner),
    ({ isWhole }) => isWhole,
  )
  // Until Aave has answered there is no `held`, and an empty list goes in, so the sums below can
  // be taken without a check. An asset that is both supplied and borrowed gives two rows, which is
  // why one is keyed by its aToken and the other by its debt token.
  const { supplies, borrows, suppliedUsd, borrowedUsd, yearlyUsd } = loanSummary(aave.held?.positions ?? [])
  const vaults = morpho.held?.deposits ?? []
  // One supply or one borrow is enough. With vault deposits alone the rows appear, but no health
  // figure and no yearly line, since those would describe a loan that isn't there.
  const hasLoan = supplies.length + borrows.length > 0
  const isEmpty = !hasLoan && vaults.length === 0
  // No answer and an answer without a health factor both become null here, so `healthTone` and
  // `fmtHealth` meet one kind of absence.
  const health = aave.held?.healthFactor ?? null
  const tone = healthTone(health)
  return (
    <VenueCard
      title={`${t('positions.lend.title')} · Aave · Morpho`}
      venues={[aave, morpho]}
      manage="lend"
      nothing={isEmpty && t('positions.lend.none')}
    >
      {hasLoan && (
        <Figures
          figures={{
            [t('positions.lend.supplied')]: fmtUsd(suppliedUsd),
            [t('positions.lend.borrowed')]: fmtUsd(borrowedUsd),
            [t('positions.lend.health')]: (
              <Money {...(tone !== 'none' && { tone: HEALTH_TONES[tone] })}>
                {aave.held?.isUnpriced ? '—' : fmtHealth(health)}
              </Money>
            ),
          }}
        />
      )}
      {!isEmpty && (
        <Rows>
          {supplies.map((one) => (
            <LoanRow key={one.reserve.aToken} position={one} side="supplied" />
          ))}
          {borrows.map((one) => (
            <LoanRow key={one.reserve.variableDebtToken} position={one} side="borrowed" />
          ))}
          {vaults.map(({ address, name, asset, apy, position }) => (
            <Row
              key={address}
              mark={<AssetMark asset={asset} />}
              name={name}
              note={
                apy === null ? t('positions.lend.vault') : t('positions.lend.vaultAt', { apy: fmtApy(apy) })
              }
              value={formatFineAmount(position)}
              under={asset.symbol}
            />
          ))}
        </Rows>
      )}
      {hasLoan && (
        <p className="z-note">
          {renderRichText(t('positions.lend.net', { amount: fmtUsd(yearlyUsd) }), {
            // This takes no argument: it formats `yearlyUsd` itself, so it must go on using the
            // same number as the `amount` above.
            v: () => <Signed>{formatGain(yearlyUsd)}</Signed>,
          })}
        </p>
      )}
    </VenueCard>
  )
}

/**
 * `side` is also part of names: `supplied` reads `position.supplied`, `position.suppliedUsd` and
 * the text `positions.lend.suppliedAt`. A renamed side therefore needs all three renamed with it.
 */
function LoanRow({ position, side }: { position: AavePosition; side: 'supplied' | 'borrowed' }) {
  const t = usePositionsT()
  const { asset, symbol, supplyApy, borrowApy } = position.reserve
  // The rate follows the side, so a borrowed row tells what the debt costs and not what the same
  // reserve would pay.
  const rate = t(`positions.lend.${side}At`, { apy: fmtApy(side === 'supplied' ? supplyApy : borrowApy) })
  return (
    <Row
      mark={<AssetMark asset={{ address: asset, symbol }} />}
      name={symbol}
      note={side === 'borrowed' ? <Money tone="bad">{rate}</Money> : rate}
      value={formatFineAmount(position[side])}
      under={fmtUsd(position[`${side}Usd`])}
    />
  )
}
