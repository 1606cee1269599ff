import type { ReactNode } from 'react'

import { renderRichText } from '#app/i18n/renderRichText.tsx'

/** A few things to know before a yes. `<b>` in a text is bold; what is missing is left out. */
export function Points({ points }: { points: readonly (string | ReactNode | false | undefined)[] }) {
  const shown = points.filter(Boolean)
  return (
    <ul className="z-points z-note">
      {shown.map((point, at) => (
        <li key={at}>
          {typeof point === 'string' ? renderRichText(point, { b: (words) => <b>{words}</b> }) : point}
        </li>
      ))}
    </ul>
  )
}
