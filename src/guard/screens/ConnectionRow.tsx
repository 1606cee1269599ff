import './sites.css'

import { Artwork } from '#app/ui/Artwork.tsx'
import { Button } from '#app/ui/Button.tsx'
import { useRun } from '#app/ui/useRun.ts'

import { useDappT } from './texts.ts'

/** It stands in `Rows`. */
export function ConnectionRow({
  name,
  icon,
  lines,
  onDisconnect,
}: {
  name: string
  /** The site's own picture. */
  icon?: string | undefined
  lines: readonly string[]
  onDisconnect: () => unknown
}) {
  const t = useDappT()
  const { busy, run } = useRun<unknown>()
  return (
    <div className="z-row z-site__connection" role="group" aria-label={name}>
      <Artwork url={icon?.startsWith('https://') ? icon : undefined} icon="link" />
      <span className="z-row__a">
        <span className="z-name z-site__origin">{name}</span>
        {lines.filter(Boolean).map((line) => (
          <span key={line} className="z-note z-site__origin">
            {line}
          </span>
        ))}
      </span>
      <Button intent="ghost" busy={busy} onClick={() => void run(async () => onDisconnect())}>
        {t('shared.disconnect')}
      </Button>
    </div>
  )
}
