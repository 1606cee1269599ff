/*
 * Draws what lies behind the app: a picture, a scene and particles, each chosen by `look`. The
 * picture is either the person's own, read from storage into a shared store, or a wallpaper that
 * follows the window's orientation. While there is a picture or a scene, the root element carries
 * `data-skin-wall`, where code outside this component can see it.
 */
import './scene.css'

import { type CSSProperties, useEffect, useLayoutEffect, useRef, useState } from 'react'

import type { SkinLook } from '#app/settings/core/skinChoice.ts'
import { skinWallpaperPath } from '#app/settings/core/skins.ts'

import { loadSkinImage, useSkinImageStore } from './skinImage.ts'
import { SkinParticles } from './SkinParticles.tsx'
import { useLandscape } from './useLandscape.ts'
import { useParallax } from './useParallax.ts'
import { useStillness } from './useStillness.ts'

export function SkinScene({ look }: { look: SkinLook }) {
  const { custom, wallpaper, scene, fx, dim, blur } = look
  const sky = useRef<HTMLDivElement>(null)
  const landscape = useLandscape()
  const own = useOwnPicture(custom)
  // Remembers which picture failed, not just that one did: turning the device asks for another
  // path, and that one gets its own try.
  const [failed, setFailed] = useState<string | null>(null)
  const wanted = custom ? own : wallpaper && skinWallpaperPath(wallpaper, landscape)
  const picture = wanted === failed ? null : wanted

  useStillness(sky)
  useParallax(sky, picture !== null)
  const hasWall = picture !== null || scene !== null
  // A layout effect runs before the browser paints, so no frame shows the wall without its mark.
  // It depends on a boolean, so going from one picture to another leaves the mark alone.
  useLayoutEffect(() => {
    if (!hasWall) return
    const { dataset } = document.documentElement
    dataset['skinWall'] = '1'
    return () => {
      delete dataset['skinWall']
    }
  }, [hasWall])

  return (
    <div ref={sky} className="z-sky" aria-hidden="true">
      {picture !== null && (
        <div className="z-wallpaper">
          <img
            key={picture}
            src={picture}
            alt=""
            draggable={false}
            className={custom && blur > 0 ? 'is-blurred' : undefined}
            style={{ '--blur': `${blur}px` } as CSSProperties}
            onError={() => setFailed(picture)}
          />
          <i style={custom ? { background: '#000', opacity: dim / 100 } : undefined} />
        </div>
      )}
      {scene !== null && <div className={`z-scene z-scene--${scene}`} />}
      <SkinParticles fx={fx} />
    </div>
  )
}

function useOwnPicture(custom: boolean): string | null {
  const { url, set } = useSkinImageStore()
  // Turning `custom` off keeps `url` in the store; the caller ignores it then. Until the first
  // load ends it is null, and no picture is drawn.
  useEffect(() => {
    if (custom) void loadSkinImage().then((stored) => set(stored ?? null))
  }, [custom, set])
  return url
}
