/*
 * Puts the market of a post beneath it: an action to list the post while it has no glisk, else the
 * supply, the next price and buttons to buy and sell. usePostSale gets readNews through SALE and
 * returns the news, the holdings and the one sheet that is open, so two sheets cannot show
 * together. The ignite and trade sheets end through the hook's `close`, while the slab only clears
 * that value.
 */
import { Button } from '#app/ui/Button.tsx'
import { Icon } from '#app/ui/Icon.tsx'
import { LinkButton } from '#app/ui/LinkButton.tsx'
import { PostAction } from '#app/ui/talk/PostAction.tsx'
import { PostOffer } from '#app/ui/talk/PostOffer.tsx'
import type { Hex } from '#lib/encoding/hex.ts'
import { editionOf } from '#social/editions/readEditions.ts'
import { formatGliskAmount, gliskCardLine } from '#social/market/gliskTexts.ts'
import { type Glisk, gliskCopiesHeld, gliskLive, gliskOf, quoteGliskBuy } from '#social/market/readGlisks.ts'
import { HeldNote } from '#social/screens/sales/HeldNote.tsx'
import { usePostSale } from '#social/screens/sales/usePostSale.ts'
import type { PostOfferProps } from '#social/screens/slots.ts'

import { GliskSlab } from './GliskSlab.tsx'
import { GliskTradeSheet } from './GliskTradeSheet.tsx'
import { IgniteSheet } from './IgniteSheet.tsx'
import { useGliskT } from './texts.ts'

interface GliskNews {
  /**
   * Undefined for a post that is not listed, in which case `next` is undefined as well.
   */
  readonly glisk: Glisk | undefined
  /** What the next copy costs, in wei. */
  readonly next: bigint | undefined
  /**
   * Looked up only for one's own post without a glisk. In other cases it is false without having
   * been asked.
   */
  readonly hasEdition: boolean
}

type Sheet = 'ignite' | 'buy' | 'sell' | 'slab'

const SALE = {
  kind: 'market',
  staleTime: 15_000,
  read: readNews,
  // Missing news and a missing glisk both count as a supply of 0, so neither is out.
  isOut: (news: GliskNews | null) => (news?.glisk?.supply ?? 0) > 0,
  copiesHeld: gliskCopiesHeld,
} as const

export function GliskBar(post: PostOfferProps) {
  const t = useGliskT()
  const { item } = post
  const { news, held, mayStart, open, setOpen, close } = usePostSale<GliskNews | null, Sheet>(SALE, post)
  // Covers news that has not arrived as well as the null that readNews gives when no market is
  // live.
  if (!news) return null
  const { glisk, next, hasEdition } = news
  // Unknown holdings count as zero, which keeps the sell button away until a number is there.
  const copies = held.copies ?? 0
  if (!glisk)
    return mayStart && !hasEdition ? (
      <>
        <PostAction icon="flame" onPress={() => setOpen('ignite')}>
          {t('gls.list')}
        </PostAction>
        {open === 'ignite' && <IgniteSheet item={item} onClose={close} />}
      </>
    ) : null
  return (
    <PostOffer
      title={
        <>
          <Icon name="flame" small />{' '}
          <LinkButton title={t('gls.slabTitle')} onClick={() => setOpen('slab')}>
            {gliskCardLine(glisk.supply, glisk.cap)}
          </LinkButton>
        </>
      }
      note={
        <>
          {next !== undefined && t('gls.next', { amount: formatGliskAmount(next) })}
          <HeldNote {...held} after={next !== undefined && ' · '} />
        </>
      }
    >
      {glisk.supply < glisk.cap && !item.retracted && (
        <Button intent="ghost" onClick={() => setOpen('buy')}>
          {t('gls.buy')}
        </Button>
      )}
      {copies > 0 && (
        <Button intent="ghost" onClick={() => setOpen('sell')}>
          {t('gls.sell')}
        </Button>
      )}
      {open === 'slab' && (
        <GliskSlab item={item} glisk={glisk} held={copies} onClose={() => setOpen(undefined)} />
      )}
      {(open === 'buy' || open === 'sell') && (
        <GliskTradeSheet side={open} glisk={glisk} held={copies} onClose={close} />
      )}
    </PostOffer>
  )
}

/** Null while there is no market at all. */
async function readNews(id: Hex, mine: boolean): Promise<GliskNews | null> {
  // Comes first, so that without a live market no glisk, quote or edition is asked for.
  if (!(await gliskLive())) return null
  const glisk = await gliskOf(id)
  // Both reads depend on the glisk but not on each other, so they run together. Each turns its own
  // failure into a value: a failed quote leaves out the price, a failed edition lookup counts as
  // false, and the rest of the bar still shows. A full market, such as 100 of 100, is not asked
  // for a price.
  const [next, hasEdition] = await Promise.all([
    glisk && glisk.supply < glisk.cap
      ? quoteGliskBuy(id, 1).then(
          ({ mon }) => mon,
          () => undefined,
        )
      : undefined,
    !glisk && mine && editionOf(id).then(Boolean, () => false),
  ])
  return { glisk, next, hasEdition }
}
