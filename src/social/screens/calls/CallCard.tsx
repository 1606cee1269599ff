/*
 * Draws one call: the note, the token's short address, a button that hands the token to
 * onBuyToken, and a line on how the call has done. Token and note come apart from the row, so the
 * card can be drawn before the row is known, and CallState words whatever the row says so far.
 */
import { renderRichText } from '#app/i18n/renderRichText.tsx'
import { Button } from '#app/ui/Button.tsx'
import { PostOffer } from '#app/ui/talk/PostOffer.tsx'
import { PostPick } from '#app/ui/talk/PostPick.tsx'
import { Money } from '#app/ui/Money.tsx'
import { Tag } from '#app/ui/Tag.tsx'
import type { Hex } from '#lib/encoding/hex.ts'
import { shortAddress } from '#lib/format/address.ts'
import { toneOfSign } from '#lib/format/signedText.ts'
import { bestMultiple, currentMultiple, formatMultiple } from '#social/calls/callRecord.ts'
import type { TokenCall } from '#social/calls/callsFile.ts'
import { useSection } from '#social/screens/useSection.ts'

import { useCallsT } from './texts.ts'

export function CallCard({
  token,
  note,
  row,
}: {
  token: Hex
  note: string
  /** What the operator's file says of it: nothing while it is looked up, null if it isn't there. */
  row: TokenCall | null | undefined
}) {
  const t = useCallsT()
  const { onBuyToken } = useSection()
  return (
    <PostPick>
      {note && <p dir="auto">{note}</p>}
      <PostOffer
        title={
          <>
            <Tag>{t('calls.badge')}</Tag> <span className="z-mono">{shortAddress(token)}</span>
          </>
        }
        note={<CallState row={row} />}
      >
        <Button intent="ghost" onClick={() => onBuyToken(token)}>
          {t('calls.scanBuy')}
        </Button>
      </PostOffer>
    </PostPick>
  )
}

/**
 * The order counts: a missing row and the states without a price are dealt with before a multiple
 * is worked out.
 */
function CallState({ row }: { row: TokenCall | null | undefined }) {
  const t = useCallsT()
  if (row === undefined) return '…'
  if (row === null) return t('calls.notPicked')
  if (row.state === 'pending') return t('calls.pending')
  if (row.state === 'unpriced')
    return row.why ? t('calls.unpricedWhy', { why: row.why }) : t('calls.unpriced')
  const now = currentMultiple(row)
  if (now === undefined) return t('calls.noPriceNow')
  // Without a best multiple this is 0, which can't exceed the present one, so the shorter sentence
  // is used.
  const best = bestMultiple(row) ?? 0
  // The best is named only when it is more than 5% above the present multiple. With now at 2 the
  // limit is 2.1, so 2.05 goes unsaid and 3 is shown.
  const isBestFar = best > now * 1.05
  return renderRichText(isBestFar ? t('calls.sinceBest', { best: formatMultiple(best) }) : t('calls.since'), {
    m: () => <Money tone={now >= 2 ? 'good' : toneOfSign(formatMultiple(now))}>{formatMultiple(now)}</Money>,
    d: (words) => words,
  })
}
