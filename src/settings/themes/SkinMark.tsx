import type { SkinChoice } from '#app/settings/core/skinChoice.ts'

import { SkinPicture } from './SkinPicture.tsx'

export function SkinMark({ id }: { id: SkinChoice['id'] }) {
  return (
    <span className="z-mark z-mark--bare">
      <SkinPicture id={id} />
    </span>
  )
}
