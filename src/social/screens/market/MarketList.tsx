/*
 * Shows the most traded glisks as a feed of posts, with the totals of the market beside it.
 * readMostTraded ranks and cuts the list and delivers it as a single page, while Totals runs its
 * own query, so either side can load or fail without the other.
 */
import { useQuery } from '@tanstack/react-query'

import { Figures } from '#app/ui/Figures.tsx'
import { Pane } from '#app/ui/Pane.tsx'
import { FeedColumns } from '#app/ui/talk/FeedColumns.tsx'
import type { InscribedPost } from '#social/inscription/InscribedPost.ts'
import { listGlisks, marketTotals } from '#social/market/readGlisks.ts'
import { SalePosts, postsOf } from '#social/screens/sales/SalePosts.tsx'

import { useGliskT } from './texts.ts'

/**
 * Only the glisks listed for this number are ranked, and at most MOST_SHOWN of them are turned
 * into posts.
 */
const NEWEST = 60
const MOST_SHOWN = 30

export function MarketList({ onOpen }: { onOpen: (post: InscribedPost) => void }) {
  const t = useGliskT()
  return (
    <FeedColumns
      beside={
        <>
          <Totals />
          <p className="z-note">{t('market.note')}</p>
        </>
      }
    >
      <SalePosts
        readPage={readMostTraded}
        texts={{ empty: t('market.empty'), error: t('market.error'), older: '' }}
        onOpen={onOpen}
      />
    </FeedColumns>
  )
}

async function readMostTraded() {
  // Volumes are bigints, so their difference is made a number for the sort. Equal volumes give 0,
  // and then the later ignition comes first.
  const glisks = (await listGlisks(NEWEST)).toSorted(
    (one, other) => Number(other.volume - one.volume) || other.ignitedAt - one.ignitedAt,
  )
  return { items: await postsOf(glisks.slice(0, MOST_SHOWN).map(({ id }) => id)), next: undefined }
}

function Totals() {
  const t = useGliskT()
  const { data } = useQuery({ queryKey: ['social-market-totals'], queryFn: marketTotals })
  // A market without a single glisk shows no totals instead of a row of zeros.
  if (!data || data.glisks === 0) return null
  // Scales by 18 decimals and rounds to whole tokens: 2500.6 tokens read 2,501.
  const whole = (amount: bigint) => Math.round(Number(amount) / 1e18).toLocaleString('en-US')
  return (
    <Pane>
      <Figures
        figures={{
          [t('market.listed')]: data.glisks.toLocaleString('en-US'),
          [t('market.held')]: whole(data.reserve),
          [t('market.burned')]: whole(data.burned),
        }}
      />
    </Pane>
  )
}
