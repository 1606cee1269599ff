/*
 * Shows a relic as a single row, so that the sheets picture it alike when asking for confirmation.
 */
import { ArtMark } from '#app/ui/ArtMark.tsx'
import { Row } from '#app/ui/Row.tsx'
import { Rows } from '#app/ui/Rows.tsx'

import type { ShownRelic } from './relicArt.ts'

export function RelicRow({ shown: { image, name, note } }: { shown: ShownRelic }) {
  return (
    <Rows>
      <Row mark={<ArtMark url={image} />} name={name} note={note} wholeNote />
    </Rows>
  )
}
