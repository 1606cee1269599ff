import { useQuery } from '@tanstack/react-query'
import { useState } from 'react'

import { Button } from '#app/ui/Button.tsx'
import { GhostRows } from '#app/ui/GhostRows.tsx'
import { LongList } from '#app/ui/LongList.tsx'
import { Money } from '#app/ui/Money.tsx'
import { Notice } from '#app/ui/Notice.tsx'
import { Pane } from '#app/ui/Pane.tsx'
import { Row } from '#app/ui/Row.tsx'
import { Rows } from '#app/ui/Rows.tsx'
import { Section } from '#app/ui/Section.tsx'
import { Avatar } from '#app/ui/talk/Avatar.tsx'
import { isoWeekOf } from '#core/social/records/isoWeek.ts'
import { formatUsdCents } from '#core/social/records/pnlStatement.ts'
import { brethelStatements, pnlBoard } from '#social/pnl/pnlBoard.ts'
import type { StatementRow } from '#social/pnl/readStatement.ts'
import { useBrethelT } from '#social/screens/brethel/texts.ts'
import { LitName } from '#social/screens/identity/LitName.tsx'
import type { BrethelViewProps } from '#social/screens/slots.ts'

import { PublishStatementSheet } from './PublishStatementSheet.tsx'

export function PnlBoardTab({ brethel: { id }, isMember: canPublish }: BrethelViewProps) {
  const t = useBrethelT()
  const [period] = useState(() => isoWeekOf(Date.now() / 1000))
  const [isPublishing, setPublishing] = useState(false)
  const { data, isPending, isError, refetch } = useQuery({
    queryKey: ['social-statements', id, period],
    queryFn: () => brethelStatements(id, period),
  })
  const board = data && pnlBoard(data)
  const [year = '', week = ''] = period.split('-W')
  return (
    <Section
      title={t('bhl.pnl.week', { week, year })}
      aside={canPublish && <Button onClick={() => setPublishing(true)}>{t('bhl.pnl.publishMine')}</Button>}
    >
      <div className="z-group">
        <Pane>
          <div>
            <p className="z-note">{t('bhl.pnl.total')}</p>
            <p className="z-title">{board ? <Dollars cents={board.total} /> : '—'}</p>
            {board && (
              <p className="z-note">
                {board.signed === 1
                  ? t('bhl.pnl.signed.one')
                  : t('bhl.pnl.signed.other', { n: board.signed })}
              </p>
            )}
          </div>
        </Pane>
        {isPending && <GhostRows />}
        {isError && (
          <Notice tone="bad" again={() => void refetch()}>
            {t('bhl.silent')}
          </Notice>
        )}
        {board?.rows.length === 0 && <p className="z-note">{t('bhl.pnl.none')}</p>}
        {board && board.rows.length > 0 && (
          <Rows>
            <LongList items={board.rows}>{(row) => <BoardRow key={row.author} row={row} />}</LongList>
          </Rows>
        )}
        <p className="z-note">{t('bhl.pnl.note')}</p>
      </div>
      {isPublishing && (
        <PublishStatementSheet
          brethelId={id}
          period={period}
          onClose={() => setPublishing(false)}
          onDone={() => {
            setPublishing(false)
            void refetch()
          }}
        />
      )}
    </Section>
  )
}

function BoardRow({ row: { author, trades, signed, cents } }: { row: StatementRow }) {
  const t = useBrethelT()
  const count = trades === 1 ? t('bhl.pnl.trades.one') : t('bhl.pnl.trades.other', { n: trades })
  return (
    <Row
      mark={<Avatar address={author} size={32} />}
      name={<LitName address={author} />}
      note={
        <>
          {count} · {signed ? <b>{t('bhl.pnl.walletSigned')}</b> : t('bhl.pnl.unsigned')}
        </>
      }
      wholeNote
      value={signed ? <Dollars cents={cents} /> : <span className="z-sub">{formatUsdCents(cents)}</span>}
    />
  )
}

function Dollars({ cents }: { cents: number }) {
  const text = formatUsdCents(cents)
  return cents < 0 ? <Money tone="bad">{text}</Money> : <Money>{text}</Money>
}
