/*
 * Lists a token's largest holders with their shares, and notes how much the top ten hold where
 * that is known. Everything comes from one holderBook answer, and the section stays hidden while
 * it loads or when there is none.
 */
import { Money } from '#app/ui/Money.tsx'
import { Section } from '#app/ui/Section.tsx'
import { Tag } from '#app/ui/Tag.tsx'
import { wholeNumber } from '#portfolio/scan/core/tokenScan.ts'
import { holderShareText } from '#swap/terminal/core/figureTexts.ts'
import { useDiscoverT } from '#swap/terminal/texts.ts'
import { useLoaded } from '#swap/terminal/useLoaded.ts'

import { holderBook } from './holderBook.ts'

/**
 * Shares run from 0 to 1, so a holder with 20% or more is marked bad. An unknown share counts as 0
 * here and stays unmarked.
 */
const HOT_SHARE = 0.2

export function Holders({ token }: { token: string }) {
  const t = useDiscoverT()
  const book = useLoaded(['holders', token], () => holderBook(token))
  if (!book) return null
  const { rows, total, concentration } = book
  const n = rows.length
  // This ends a text's key: 10 rows of 500 holders pick the 'Sample' wording.
  const sample = total > n ? 'Sample' : ''
  return (
    <Section
      title={
        total > 0 ? t('discover.holders.titleN', { n: wholeNumber(total) }) : t('discover.holders.title')
      }
    >
      <ol className="market-lines">
        {rows.map(({ address, label, share, isCreator }, at) => (
          <li key={address}>
            <span>
              {at + 1}. {label} {isCreator && <Tag tone="wait">DEV</Tag>}
            </span>
            <Money {...((share ?? 0) >= HOT_SHARE && { tone: 'bad' })}>{holderShareText(share)}</Money>
          </li>
        ))}
      </ol>
      <p className="z-note">
        {concentration
          ? t(`discover.holders.noteShare${sample}`, { n, pct: Math.round(concentration.top10Share * 100) })
          : t(`discover.holders.note${sample}`, { n })}
      </p>
    </Section>
  )
}
