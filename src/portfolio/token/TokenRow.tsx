/*
 * Draws one entry of the holdings list in one of three forms: a holding of another chain, a coin
 * with a single row, or a coin whose several rows open beneath a head. The form follows from what
 * the item carries, and the small functions at the end give all table rows of this wallet the same
 * wording for worth, age and staleness. Choosing a single row first captures where its mark stands
 * and then calls onSelect. Holdings of other chains open through their own hook and don't use
 * onSelect. Whether a group is open is local state, so it is lost when the row unmounts.
 */
import { useState } from 'react'

import { ageText } from '#app/i18n/ageText.ts'
import { ChainIcon } from '#app/ui/ChainIcon.tsx'
import { HoldingRow } from '#app/ui/HoldingRow.tsx'
import { Icon } from '#app/ui/Icon.tsx'
import { Money } from '#app/ui/Money.tsx'
import { Tag } from '#app/ui/Tag.tsx'
import { formatCoinAmount } from '#lib/format/amount.ts'
import { formatClock } from '#lib/format/time.ts'
import { formatUsd } from '#lib/format/usd.ts'
import type { ExternalHolding } from '#portfolio/core/externalHolding.ts'
import { copiesVerifiedTicker } from '#portfolio/core/tokenTrust.ts'
import type { PortfolioRow } from '#portfolio/core/portfolio.ts'
import { staleSince } from '#portfolio/core/staleSince.ts'
import { uncheckedText } from '#portfolio/market/priceText.ts'
import { usePickerT } from '#portfolio/picker/texts.ts'
import { TokenMark } from '#portfolio/TokenMark.tsx'

import { ExternalHoldingRow } from './ExternalHoldingRow.tsx'
import { useTokenT } from './texts.ts'
import { heroId, leaveHero } from './tokenHero.ts'
import { allocationText, isTestnetRow, type PortfolioItem, type PortfolioListItem } from './tokenItems.ts'
import { useOpenHolding } from './useOpenHolding.ts'

/**
 * The default is an item with at least one row; TokenRow itself takes the wider list item and
 * narrows it.
 */
export interface TokenRowProps<Item = PortfolioItem> {
  item: Item
  /** What a row's share is measured by. */
  total?: number
  pinned?: boolean
  /** Says when the coin came. */
  withAge?: boolean
  /**
   * Without it a single row gets no click handler. The head of a group still opens, but its lines
   * can't be chosen.
   */
  onSelect?: ((row: PortfolioRow) => void) | undefined
}

/** A coin on several networks opens into one line for each. */
export function TokenRow({ item, ...props }: TokenRowProps<PortfolioListItem>) {
  // This has to come first: an item with a holding has an empty rows, so rows[0] below would be
  // undefined. Past this line the type promises at least one row.
  if (item.holding) return <OtherChainRow {...props} item={item} holding={item.holding} />
  if (item.rows.length > 1) return <GroupedTokenRow {...props} item={item} />
  return <SingleTokenRow {...props} item={item} row={item.rows[0]} />
}

/**
 * The default total of 0 makes allocationText return an empty text, so no share is shown until a
 * total is given.
 */
function OtherChainRow({
  holding,
  item,
  total = 0,
  pinned = false,
  withAge,
}: TokenRowProps<PortfolioListItem> & { holding: ExternalHolding }) {
  const t = useTokenT()
  const openHolding = useOpenHolding()
  return (
    <ExternalHoldingRow
      row={holding}
      more={joined(allocationText(holding.usd, total), withAge && ageOf(item, t))}
      pinned={pinned}
      onOpen={() => openHolding(holding)}
    />
  )
}

function SingleTokenRow({
  row,
  item,
  total = 0,
  pinned,
  withAge,
  onSelect,
}: TokenRowProps & { row: PortfolioRow }) {
  const t = useTokenT()
  const pickerT = usePickerT()
  const { token, chainName, usd, change24h, spark } = row
  // Test money gets its own tag and text instead of a worth, and neither a share nor a change. The
  // tag for a copied ticker is left out as well.
  const test = isTestnetRow(row)
  // The data-flip-id has to be the very heroId that leaveHero searches for, or the capture finds
  // no mark.
  return (
    <HoldingRow
      {...oldness([row])}
      mark={
        <span data-flip-id={heroId(row)}>
          <TokenMark {...token} />
        </span>
      }
      name={
        <>
          {token.symbol} {test && <Tag>{t('list.testnet')}</Tag>}
          {!test && copiesVerifiedTicker(token) && <Tag tone="wait">{pickerT('trust.unverified')}</Tag>}
        </>
      }
      note={joined(chainName, !test && allocationText(usd, total), withAge && ageOf(item, t))}
      value={test ? t('list.testFunds') : worthOf(row, t)}
      under={<Under rows={[row]} amount={row.ui} />}
      change={test ? null : change24h}
      spark={spark}
      pinned={pinned ?? false}
      onClick={onSelect && (() => select(row, onSelect))}
    />
  )
}

function select(row: PortfolioRow, onSelect: (row: PortfolioRow) => void): void {
  // The capture looks the mark up in the page, so it must run while the row is still there;
  // onSelect may take the row away.
  leaveHero(row)
  onSelect(row)
}

function GroupedTokenRow({ item, total = 0, pinned, withAge, onSelect }: TokenRowProps) {
  const t = useTokenT()
  const [open, setOpen] = useState(false)
  const { rows, symbol, usdVal, uiVal } = item
  // usdVal counts a missing price as 0. Rows worth null and 7 give 7, but when no row has a price
  // this becomes null, so that unknown doesn't pass for worthless.
  const usd = rows.some((row) => row.usd !== null) ? usdVal : null
  // Networks are counted, not rows: two rows on one network give 1, which drops the note about
  // networks and puts the badge on the mark.
  const count = new Set(rows.map(({ chainId }) => chainId)).size
  // The change comes from the first row that knows one, and 0 counts as known. A click here opens
  // or closes the group and doesn't select a coin.
  const head = (
    <HoldingRow
      {...oldness(rows)}
      mark={<TokenMark {...rows[0].token} badge={count === 1} />}
      name={symbol}
      note={joined(
        count > 1 && t('list.group.chains', { count }),
        allocationText(usd, total),
        withAge && ageOf(item, t),
      )}
      value={formatUsd(usd)}
      under={<Under rows={rows} amount={uiVal} />}
      change={rows.find(({ change24h }) => change24h !== null)?.change24h ?? null}
      spark={rows[0].spark}
      pinned={pinned ?? false}
      open={open}
      onClick={() => setOpen(!open)}
    />
  )
  if (!open) return head
  // These lines carry no data-flip-id, so they call onSelect directly without leaveHero. Their key
  // includes the address because two rows may share a network.
  return (
    <div className="z-holdings__open">
      {head}
      {rows.map((row) => (
        <HoldingRow
          key={`${row.chainId}:${row.token.address}`}
          {...oldness([row])}
          mark={
            <span className="z-mark z-mark--none">
              <ChainIcon chainId={row.chainId} size={20} />
            </span>
          }
          name={row.chainName}
          note=""
          value={worthOf(row, t)}
          under={<Under rows={[row]} amount={row.ui} />}
          onClick={onSelect && (() => onSelect(row))}
        />
      ))}
    </div>
  )
}

/**
 * The trap warning wins over any price. The text for an unchecked price appears only when there is
 * no accepted worth.
 */
function worthOf({ usd, uncheckedPrice, trap }: PortfolioRow, t: ReturnType<typeof useTokenT>): string {
  if (trap?.is === 'yes') return t('list.trap')
  return usd === null && uncheckedPrice ? uncheckedText() : formatUsd(usd)
}

const oldness = (rows: readonly PortfolioRow[]) => ({ stale: staleSince(rows) !== undefined })

/**
 * An amount that is out of date is followed by the time it dates from, taken from the same
 * staleSince that sets the stale flag of the row.
 */
function Under({ rows, amount }: { rows: readonly PortfolioRow[]; amount: number }) {
  const since = staleSince(rows)
  if (since === undefined) return formatCoinAmount(amount)
  return (
    <>
      {formatCoinAmount(amount)}{' '}
      <Money tone="wait">
        <Icon name="clock" /> {formatClock(since)}
      </Money>
    </>
  )
}

/**
 * Measured from the moment of rendering, so the text doesn't move on until the row renders again.
 */
function ageOf({ acquiredAt }: PortfolioListItem, t: ReturnType<typeof useTokenT>): string {
  return acquiredAt === undefined ? '' : t('list.age', { age: ageText(Date.now() - acquiredAt) })
}

/**
 * Drops false, undefined and empty texts, so a part that is absent leaves no stray dot: 'Base',
 * false and '4.3%' give 'Base · 4.3%'.
 */
const joined = (...parts: readonly (string | false | undefined)[]) => parts.filter(Boolean).join(' · ')
