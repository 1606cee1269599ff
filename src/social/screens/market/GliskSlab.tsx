/*
 * Lays out a glisk and its post as a slab, with a serial, the supply against the cap, the author
 * and the text. It keeps no state of its own; only the author's name is looked up, by LitName,
 * with the short address as fallback.
 */
import { useCommonT } from '#app/i18n/common.ts'
import { Slab } from '#app/ui/talk/Slab.tsx'
import { cleanText } from '#core/social/cleanText.ts'
import { shortAddress } from '#lib/format/address.ts'
import type { InscribedPost } from '#social/inscription/InscribedPost.ts'
import { GLISK_PRESETS } from '#social/market/gliskCurve.ts'
import type { Glisk } from '#social/market/readGlisks.ts'
import { LitName } from '#social/screens/identity/LitName.tsx'

import { useGliskT } from './texts.ts'

export function GliskSlab({
  item: { id, author, media, text },
  glisk: { preset, ignitedAt, supply, cap },
  held,
  onClose,
}: {
  item: InscribedPost
  glisk: Glisk
  held: number
  onClose: () => void
}) {
  const t = useGliskT()
  const common = useCommonT()
  // `ignitedAt` is in seconds and Date takes milliseconds. The ISO form is in UTC, so the day is
  // the same for each viewer: 86400 gives 1970-01-02.
  const day = new Date(ignitedAt * 1000).toISOString().slice(0, 10)
  // Drops the 0x. An id starting 0xab12cd34 gives AB12CD34 in the serial and AB12CD in the foot.
  const digits = id.slice(2).toUpperCase()
  // A preset other than 0 or 2 takes tone 1. Text that is blank after cleaning gives way to a
  // stock phrase, chosen by whether the post has media.
  return (
    <Slab
      label={t('slab.aria')}
      closeLabel={common('act.close')}
      tone={preset === 0 || preset === 2 ? preset : 1}
      brand="ZELVAR · GLISK"
      serial={`#${digits.slice(0, 8)} · ${GLISK_PRESETS[preset]?.name ?? ''} · ${day}`}
      grade={supply.toLocaleString('en-US')}
      gradeNote={t('slab.of', { cap: cap.toLocaleString('en-US') })}
      author={<LitName address={author} fallback={<span className="z-mono">{shortAddress(author)}</span>} />}
      text={cleanText(text ?? '').trim() || t(media.length > 0 ? 'slab.mediaPost' : 'slab.post')}
      foot={[
        t('slab.inscribed'),
        held > 0 ? t('slab.held', { held }) : t('slab.postId', { id: digits.slice(0, 6) }),
      ]}
      onClose={onClose}
    />
  )
}
