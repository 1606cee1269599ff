import '#app/ui/scene/scene.css'

import type { CSSProperties } from 'react'

import type { SkinChoice } from '#app/settings/core/skinChoice.ts'
import { isColourSkin, skinById, skinThumbPath } from '#app/settings/core/skins.ts'
import { Icon } from '#app/ui/Icon.tsx'
import { useSkinImageStore } from '#app/ui/scene/skinImage.ts'

export function SkinPicture({ id }: { id: SkinChoice['id'] }) {
  const own = useSkinImageStore((image) => image.url)
  const skin = skinById(id)
  if (skin && isColourSkin(skin.id)) {
    const { accent, accentHi, bg, card, line, dim } = skin.palette
    const colours = {
      '--color-zelvar-accent': accent,
      '--color-zelvar-accent-hi': accentHi,
      '--color-zelvar-bg': bg,
      '--color-zelvar-card': card,
      '--color-zelvar-line': line,
      '--color-zelvar-dim': dim,
    } as CSSProperties
    return (
      <span className="z-skin z-scope" style={colours} aria-hidden="true">
        <span className={`z-scene z-scene--${skin.id}`} />
      </span>
    )
  }
  const picture = skin && !isColourSkin(skin.id) ? skinThumbPath(skin.id) : id === 'custom' ? own : null
  return (
    <span className="z-skin" aria-hidden="true">
      {picture ? (
        <img src={picture} alt="" loading="lazy" />
      ) : (
        <Icon name={id === 'custom' ? 'palette' : 'ghost'} />
      )}
    </span>
  )
}
