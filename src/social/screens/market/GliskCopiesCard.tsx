/*
 * Lists the glisk copies that a persona holds and opens the sell sheet for the row that is
 * pressed. The card queries the holdings, and each row then queries its own post for a title, so a
 * slow or failed post read leaves the row usable. Closing the sheet reads the holdings again and
 * tells the parent.
 */
import { useQuery } from '@tanstack/react-query'
import { useState } from 'react'

import { Row } from '#app/ui/Row.tsx'
import { Rows } from '#app/ui/Rows.tsx'
import { Section } from '#app/ui/Section.tsx'
import { cleanText } from '#core/social/cleanText.ts'
import { shortAddress } from '#lib/format/address.ts'
import { excerptOf } from '#social/format/socialTexts.ts'
import { postById } from '#social/inscription/readPosts.ts'
import { resolvePost } from '#social/inscription/resolvePost.ts'
import { gliskCardLine } from '#social/market/gliskTexts.ts'
import { type HeldGlisk, heldGlisks } from '#social/market/readGlisks.ts'
import { filterModerated } from '#social/moderation/filterModerated.ts'
import { useSaleT } from '#social/screens/sales/texts.ts'
import type { PersonaCardProps } from '#social/screens/slots.ts'
import { untilAnswered } from '#social/screens/untilAnswered.ts'
import { useModerationSets } from '#social/store/useModerationSets.ts'

import { GliskTradeSheet } from './GliskTradeSheet.tsx'
import { useGliskT } from './texts.ts'

/** The copies that the persona can sell. They are money, and a post that was retracted or hidden is in no feed. */
export function GliskCopiesCard({ address, onChanged }: PersonaCardProps) {
  const t = useGliskT()
  // Keeps the holding as it was when pressed. A refetch while the sheet is open does not change
  // the supply and copies given to it.
  const [selling, setSelling] = useState<HeldGlisk>()
  const { data = [], refetch } = useQuery({
    queryKey: ['social-glisks-held', address],
    queryFn: () => heldGlisks(address),
    refetchInterval: untilAnswered,
  })
  // The sheet calls this when it is dismissed as well as after a trade, so it does not mean that
  // something was sold.
  const close = () => {
    setSelling(undefined)
    void refetch()
    onChanged()
  }
  // An unanswered or failed first read falls back to the empty list too, so the card then stays
  // away without a word.
  if (data.length === 0) return null
  return (
    <Section title={t('gls.copies')}>
      <Rows>
        {data.map((held) => (
          <Held key={held.glisk.id} {...held} onSell={() => setSelling(held)} />
        ))}
      </Rows>
      {selling && <GliskTradeSheet side="sell" glisk={selling.glisk} held={selling.copies} onClose={close} />}
    </Section>
  )
}

function Held({ glisk: { id, supply, cap, author }, copies, onSell }: HeldGlisk & { onSell: () => void }) {
  const t = useGliskT()
  const sale = useSaleT()
  const { data: post } = useQuery({
    queryKey: ['social-glisk-post', id],
    // A query must not resolve to undefined, so a post that is not found is answered with null.
    queryFn: async () => {
      const found = await postById(id)
      return found ? resolvePost(found) : null
    },
  })
  // filterModerated works on lists, so the one post is wrapped and the first result taken. While
  // the post is loading, unknown or filtered out, `shown` is undefined and the row goes by the
  // author's short address. Selling stays possible.
  const [shown] = filterModerated(post ? [post] : [], useModerationSets())
  return (
    <Row
      icon="flame"
      name={<span dir="auto">{shown?.text ? excerptOf(cleanText(shown.text)) : shortAddress(author)}</span>}
      note={`${gliskCardLine(supply, cap)} · ${sale('common.youHold', { n: copies.toLocaleString('en-US') })}`}
      go={t('gls.sell')}
      onClick={onSell}
    />
  )
}
