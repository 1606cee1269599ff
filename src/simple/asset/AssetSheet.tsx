import { BigButton } from '#app/ui/BigButton.tsx'
import { Change } from '#app/ui/Change.tsx'
import { Chart } from '#app/ui/Chart.tsx'
import { ActionStrip } from '#app/ui/ActionStrip.tsx'
import { Money } from '#app/ui/Money.tsx'
import { haptic } from '#app/ui/motion/haptic.ts'
import { PanelBar } from '#app/ui/PanelBar.tsx'
import { Total } from '#app/ui/Total.tsx'
import { formatGroupAmount } from '#lib/format/amount.ts'
import { formatClock } from '#lib/format/time.ts'
import { formatUsd } from '#lib/format/usd.ts'
import { currentRow } from '#portfolio/core/currentRow.ts'
import type { HoldingGroup } from '#portfolio/core/groupPortfolio.ts'
import type { Portfolio } from '#portfolio/core/portfolio.ts'

import { changeOf, lineName, LineIcon, staleSinceOf } from '#simple/home/MoneyRow.tsx'
import type { SheetProps } from '#simple/sheets/sheet.ts'
import { useSimpleT } from '#simple/texts.ts'
import { follow, leads, type Way } from '#simple/way.ts'
import { assetVerbs, isMeme, isStuck, sendVerb } from './assetVerbs.ts'
import { useAssetT } from './texts.ts'

/** A line leaves its list with the last unit. */
function emptied({ rows }: HoldingGroup, portfolio: Portfolio): Partial<HoldingGroup> {
  const now = rows.map((row) => currentRow(portfolio, row))
  const sum = (values: (number | null)[]) => values.reduce<number>((total, one) => total + (one ?? 0), 0)
  return { rows: now, amount: sum(now.map(({ ui }) => ui)), usd: sum(now.map(({ usd }) => usd)) }
}

export function AssetSheet({
  bridge,
  groups,
  openSheet,
  close,
  line: opened,
}: SheetProps & { line: HoldingGroup }) {
  const t = useAssetT()
  const { cash, earning, crypto, memes } = groups
  // Balances and prices move on while the sheet is open.
  const { portfolio } = bridge
  const line = [...cash, ...earning, ...crypto, ...memes].find(({ id }) => id === opened.id) ?? {
    ...opened,
    ...(portfolio && !opened.holding && emptied(opened, portfolio)),
  }
  const since = staleSinceOf(line)
  const change = changeOf(line)
  const [row] = line.rows
  const spark = row?.spark ?? []
  const known = assetVerbs(line, groups, bridge.homeChainId).filter(({ way }) => leads(way, bridge))
  // Whatever can't be done yet, a coin can be sent.
  const verbs = known.length === 0 && row ? [sendVerb(row)] : known
  const go = (way: Way) => {
    haptic()
    close(() => follow(way, bridge, openSheet))
  }
  const [only] = verbs
  const { openDetail } = bridge
  return (
    <>
      <PanelBar
        mark={<LineIcon line={line} size={48} />}
        title={lineName(line)}
        note={<Subtitle {...{ line, groups }} />}
        onClose={() => close()}
      />
      <section>
        <Total>{line.usd > 0 ? formatUsd(line.usd) : '—'}</Total>
        <p className="z-total-line">
          <Money>
            {formatGroupAmount(line.amount)} {line.symbol}
          </Money>
          {since === undefined ? (
            <span>
              <Change percent={change} decimals={2} /> {change !== null && t('asset.today')}
            </span>
          ) : (
            <Money tone="wait">{t('asset.asOf', { time: formatClock(since) })}</Money>
          )}
        </p>
      </section>
      {spark.length > 1 && <Chart values={spark} height={96} label={t('asset.week')} />}
      {isMeme(line, groups) && (
        <p className="z-note">{t(row?.trap?.is === 'yes' ? 'asset.noteTrap' : 'asset.noteMeme', line)}</p>
      )}
      {line.earningOn && <p className="z-note">{t('asset.noteEarning', { name: line.earningOn })}</p>}
      {verbs.length === 0 && line.holding && isStuck(line.holding) && (
        <p className="z-note">{t('asset.stuck', { symbol: line.symbol })}</p>
      )}
      {verbs.length > 1 ? (
        <ActionStrip
          label={t('asset.verbs')}
          keys={verbs.map(({ id, icon, way }, at) => ({
            id,
            icon,
            text: t(`asset.${id}`),
            lit: at === 0,
            onClick: () => go(way),
          }))}
        />
      ) : (
        only && <BigButton onClick={() => go(only.way)}>{t(`asset.${only.id}`)}</BigButton>
      )}
      {row && openDetail && (
        <BigButton variant="plain" onClick={() => close(() => openDetail(row))}>
          {t('asset.detail')}
        </BigButton>
      )}
    </>
  )
}

function Subtitle({ line, groups }: Pick<SheetProps, 'groups'> & { line: HoldingGroup }) {
  const t = useAssetT()
  const simple = useSimpleT()
  const [row] = line.rows
  const parts = [
    row && lineName(line) === line.symbol ? row.chainName : line.symbol,
    line.earningOn ? t('asset.earningOn', { name: line.earningOn }) : isMeme(line, groups) && t('asset.meme'),
    line.chains.length > 1 && simple('home.networks', { count: line.chains.length }),
  ]
  return <>{parts.filter(Boolean).join(' · ')}</>
}
