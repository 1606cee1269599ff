/*
 * Shows under a post what can be done with its edition: make one where there is none, or collect
 * and manage the one that exists. `readNews` gets the state, `usePostSale` hands it over along
 * with the open sheet, and the bar picks its buttons from both.
 */
import { Button } from '#app/ui/Button.tsx'
import { Icon } from '#app/ui/Icon.tsx'
import { PostAction } from '#app/ui/talk/PostAction.tsx'
import { PostOffer } from '#app/ui/talk/PostOffer.tsx'
import type { Hex } from '#lib/encoding/hex.ts'
import { editionState, editionStatusLine } from '#social/editions/editionTerms.ts'
import { type Edition, copiesHeld, editionOf, editionsLive } from '#social/editions/readEditions.ts'
import { gliskOf } from '#social/market/readGlisks.ts'
import { HeldNote } from '#social/screens/sales/HeldNote.tsx'
import { usePostSale } from '#social/screens/sales/usePostSale.ts'
import type { PostOfferProps } from '#social/screens/slots.ts'

import { CollectSheet } from './CollectSheet.tsx'
import { ManageEditionSheet } from './ManageEditionSheet.tsx'
import { OpenEditionSheet } from './OpenEditionSheet.tsx'
import { useEditionT } from './texts.ts'

interface EditionNews {
  readonly edition: Edition | undefined
  readonly onMarket: boolean
}

/**
 * A single value for all sheets, so no two of them can be open at once.
 */
type Sheet = 'make' | 'collect' | 'manage'

/**
 * `readNews` stands further down, but as a function declaration it can already be used here.
 */
const SALE = {
  kind: 'edition',
  staleTime: 20_000,
  read: readNews,
  // No news, no edition and an edition without a minted copy all come to 0, so none of them counts
  // as out.
  isOut: (news: EditionNews | null) => (news?.edition?.minted ?? 0) > 0,
  copiesHeld,
} as const

export function EditionBar(post: PostOfferProps) {
  const t = useEditionT()
  const { item, mine } = post
  const { id } = item
  const { news, held, mayStart, open, setOpen, close } = usePostSale<EditionNews | null, Sheet>(SALE, post)
  if (!news) return null
  const { edition, onMarket } = news
  if (!edition)
    return mayStart && !onMarket ? (
      <>
        <PostAction icon="gem" onPress={() => setOpen('make')}>
          {t('ed.make')}
        </PostAction>
        {open === 'make' && <OpenEditionSheet item={item} onClose={close} />}
      </>
    ) : null
  return (
    <PostOffer
      title={
        <>
          <Icon name="gem" small /> {editionStatusLine(edition)}
        </>
      }
      note={<HeldNote {...held} />}
    >
      {editionState(edition) === 'open' && (
        <Button intent="ghost" onClick={() => setOpen('collect')}>
          {t('ed.collect')}
        </Button>
      )}
      {mine && (
        <Button intent="ghost" onClick={() => setOpen('manage')}>
          {t('ed.manage')}
        </Button>
      )}
      {open === 'collect' && <CollectSheet id={id} edition={edition} onClose={close} />}
      {open === 'manage' && <ManageEditionSheet id={id} edition={edition} onClose={close} />}
    </PostOffer>
  )
}

/** Null while there are no editions at all. */
async function readNews(id: Hex, mine: boolean): Promise<EditionNews | null> {
  if (!(await editionsLive())) return null
  const edition = await editionOf(id)
  // The market is asked only for one's own post without an edition; otherwise `onMarket` is false
  // without a lookup. A failed lookup counts as false too, so it doesn't make the whole read fail.
  return { edition, onMarket: !edition && mine && (await gliskOf(id).then(Boolean, () => false)) }
}
