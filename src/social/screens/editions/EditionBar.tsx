import { useQuery } from '@tanstack/react-query'
import { useState } from 'react'

import { Button } from '#app/ui/Button.tsx'
import { Icon } from '#app/ui/Icon.tsx'
import { PostAction } from '#app/ui/talk/PostAction.tsx'
import { PostOffer } from '#app/ui/talk/PostOffer.tsx'
import type { Hex } from '#lib/encoding/hex.ts'
import { editionState, editionStatusLine } from '#social/editions/editionTerms.ts'
import { type Edition, copiesHeld, editionOf, editionsLive } from '#social/editions/readEditions.ts'
import { gliskOf } from '#social/market/readGlisks.ts'
import { saleKey, useSaleRefresh } from '#social/screens/sales/saleQuery.ts'
import { useSaleT } from '#social/screens/sales/texts.ts'
import type { PostOfferProps } from '#social/screens/slots.ts'
import { useSection } from '#social/screens/useSection.ts'

import { CollectSheet } from './CollectSheet.tsx'
import { ManageEditionSheet } from './ManageEditionSheet.tsx'
import { OpenEditionSheet } from './OpenEditionSheet.tsx'
import { useEditionT } from './texts.ts'

interface EditionNews {
  readonly edition: Edition | undefined
  readonly held: number
  readonly onMarket: boolean
}

/** The edition of a post, or its author's way to one. */
export function EditionBar({ item, mine }: PostOfferProps) {
  const t = useEditionT()
  const sale = useSaleT()
  const { address } = useSection().writer
  const { id } = item
  const { data } = useQuery({
    queryKey: saleKey(id, 'edition', address, mine),
    queryFn: () => readNews(id, address, mine),
    staleTime: 20_000,
  })
  const refresh = useSaleRefresh(id)
  const [open, setOpen] = useState<'make' | 'collect' | 'manage'>()
  const close = () => setOpen(undefined)
  const sheet = {
    onClose: close,
    onDone: () => {
      close()
      void refresh()
    },
  }
  if (!data) return null
  const { edition, held, onMarket } = data
  if (!edition)
    return mine && !item.retracted && item.lensCopyOf === undefined && !onMarket ? (
      <>
        <PostAction icon="gem" onPress={() => setOpen('make')}>
          {t('ed.make')}
        </PostAction>
        {open === 'make' && <OpenEditionSheet item={item} {...sheet} />}
      </>
    ) : null
  return (
    <PostOffer
      title={
        <>
          <Icon name="gem" small /> {editionStatusLine(edition)}
        </>
      }
      note={held > 0 && sale('common.youHold', { n: held.toLocaleString('en-US') })}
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
      {open === 'collect' && <CollectSheet id={id} edition={edition} {...sheet} />}
      {open === 'manage' && <ManageEditionSheet id={id} edition={edition} {...sheet} />}
    </PostOffer>
  )
}

/** Null while there are no editions at all. */
async function readNews(id: Hex, address: Hex | undefined, mine: boolean): Promise<EditionNews | null> {
  if (!(await editionsLive())) return null
  const edition = await editionOf(id)
  const isCollected = edition !== undefined && edition.minted > 0
  const [onMarket, held] = await Promise.all([
    !edition && mine && gliskOf(id).then(Boolean, () => false),
    isCollected && address ? copiesHeld(address, id).catch(() => 0) : 0,
  ])
  return { edition, onMarket, held }
}
