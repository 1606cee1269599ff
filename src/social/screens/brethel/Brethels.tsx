/*
 * Lists the groups in a chosen order, opens one in place of the list and offers to found a new
 * one. While useOpened holds an id, Brethels returns that group's view instead of the list.
 * useBrethelList keeps the last list it got and reads again on request, when asked changes, or
 * when useNewUnder reports something under the registry topic. Founding ends by opening the new
 * group under the id that the sheet hands back.
 */
import { useCallback, useEffect, useState } from 'react'

import { useBackStep } from '#app/navigation/useBackStep.ts'
import { Button } from '#app/ui/Button.tsx'
import { Choices } from '#app/ui/Choices.tsx'
import { GhostRows } from '#app/ui/GhostRows.tsx'
import { Notice } from '#app/ui/Notice.tsx'
import { Row } from '#app/ui/Row.tsx'
import { Rows } from '#app/ui/Rows.tsx'
import { Section } from '#app/ui/Section.tsx'
import { Avatar } from '#app/ui/talk/Avatar.tsx'
import { BRETHEL_REGISTRY_TOPIC } from '#core/social/records/topics.ts'
import type { Hex } from '#lib/encoding/hex.ts'
import { type BrethelOrder, type BrethelSummary, listBrethels, sortBrethels } from '#social/graph/brethels.ts'
import { useIsLive } from '#social/screens/useIsLive.ts'
import { useNewUnder } from '#social/screens/useNewUnder.ts'
import { useOpened, useSection } from '#social/screens/useSection.ts'

import { BrethelView } from './BrethelView.tsx'
import { FoundBrethelSheet } from './FoundBrethelSheet.tsx'
import { useBrethelT } from './texts.ts'

const BRETHEL_SORTS = ['members', 'activity', 'new'] as const satisfies readonly BrethelOrder[]

export function Brethels() {
  const t = useBrethelT()
  const { list, isSilent, read } = useBrethelList()
  // False takes the founding button away, while a value that isn't settled yet shows it disabled.
  const isLive = useIsLive()
  const [order, setOrder] = useState<(typeof BRETHEL_SORTS)[number]>('members')
  const [opened, setOpened] = useOpened<Hex>()
  const [founding, setFounding] = useState(false)
  // The list's state lives on in this component while a group is open, so without a new read the
  // rows would come back with the counts they had before.
  const back = () => {
    setOpened(undefined)
    read()
  }
  // Has to stand before the early return below, because React needs the same hooks in the same
  // order on each render.
  useBackStep(opened !== undefined, back)
  // The key gives each group a fresh view, so the tab left open in one doesn't carry over to the
  // next.
  if (opened) return <BrethelView key={opened} id={opened} onBack={back} />
  return (
    <Section
      title={t('bhl.title')}
      aside={
        isLive !== false && (
          <Button icon="plus" disabled={!isLive} onClick={() => setFounding(true)}>
            {t('bhl.foundOne')}
          </Button>
        )
      }
    >
      <div className="z-group">
        <p className="z-note">{t('bhl.intro')}</p>
        <Choices
          look="quiet"
          label={t('bhl.orderAria')}
          choices={BRETHEL_SORTS.map((id) => ({ id, text: t(`bhl.sort.${id}`) }))}
          chosen={order}
          onChoose={setOrder}
        />
        {isSilent && (
          <Notice tone="bad" again={read}>
            {t('bhl.silent')}
          </Notice>
        )}
        {!list && !isSilent && <GhostRows />}
        {list?.length === 0 && <p className="z-note">{t('bhl.none')}</p>}
        {list && list.length > 0 && (
          <Rows>
            {sortBrethels(list, order).map((brethel, at) => (
              <BrethelRow key={brethel.id} place={at + 1} brethel={brethel} onOpen={setOpened} />
            ))}
          </Rows>
        )}
      </div>
      {founding && (
        <FoundBrethelSheet
          onClose={() => setFounding(false)}
          onFounded={(id) => {
            setFounding(false)
            setOpened(id)
          }}
        />
      )}
    </Section>
  )
}

function BrethelRow({
  place,
  brethel,
  onOpen,
}: {
  /** In the chosen order, from 1. */
  place: number
  brethel: BrethelSummary
  onOpen: (id: Hex) => void
}) {
  const t = useBrethelT()
  const { id, name, joins, posts, open } = brethel
  // With 4 joins and 1 post, n is 5 for the members and the posts use their singular text.
  const facts = [
    // The founder counts too.
    t(joins === 0 ? 'bhl.row.member' : 'bhl.row.joined', { n: joins + 1 }),
    posts === 1 ? t('bhl.row.posts.one') : t('bhl.row.posts.other', { n: posts }),
    t(open ? 'bhl.row.open' : 'bhl.inviteOnly'),
  ]
  // The avatar is drawn from the first 42 characters of the id, 0x and 40 hex digits, which is the
  // length of an address.
  return (
    <Row
      mark={<Avatar address={id.slice(0, 42)} size={40} />}
      name={
        <>
          <span aria-hidden>{place}.</span> <span dir="auto">{name}</span>
        </>
      }
      note={facts.join(' · ')}
      go
      onClick={() => onOpen(id)}
    />
  )
}

function useBrethelList() {
  const [list, setList] = useState<readonly BrethelSummary[]>()
  const [isSilent, setSilent] = useState(false)
  const { asked } = useSection()
  const [reads, setReads] = useState(0)
  useEffect(() => {
    // Cleared on unmount and before each further read, so a late answer can't overwrite a newer
    // one.
    let wanted = true
    const show = (read: readonly BrethelSummary[] | undefined) => {
      if (!wanted) return
      // A failed read comes here as undefined, whether it resolved that way or was rejected. It
      // only raises the flag: the list read before stays on screen under the notice.
      setSilent(!read)
      if (read) setList(read)
    }
    listBrethels().then(show, () => show(undefined))
    return () => {
      wanted = false
    }
  }, [asked, reads])
  // Reads nothing itself. The new count re-runs the effect above, whose cleanup first disowns a
  // read still under way.
  const read = useCallback(() => setReads((count) => count + 1), [])
  useNewUnder([BRETHEL_REGISTRY_TOPIC], read)
  return { list, isSilent, read }
}
