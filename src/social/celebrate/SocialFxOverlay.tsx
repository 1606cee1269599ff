/*
 * Draws the oldest waiting card and ends it after a fixed time, which brings up the next one
 * through the subscription to the queue.
 */
import { useEffect, useSyncExternalStore } from 'react'

import { Celebration } from '#app/ui/Celebration.tsx'
import type { IconName } from '#app/ui/icons.ts'

import { type FxTone, endFx, onFxChange, waitingFx } from './showSocialFx.ts'

const SHOWN_MS = 2300
const ICONS: Readonly<Record<FxTone, IconName>> = {
  glisk: 'flame',
  light: 'star',
  rank: 'up',
  quest: 'check',
  post: 'gem',
}

/** Shows what `showSocialFx` was given, one after another. Mounted once, in the social section. */
export function SocialFxOverlay() {
  const [card] = useSyncExternalStore(onFxChange, waitingFx)
  const id = card?.id
  // Depends on the id alone, so cards that join the queue behind this one don't restart its time.
  useEffect(() => {
    if (id === undefined) return undefined
    const timer = setTimeout(() => endFx(id), SHOWN_MS)
    return () => clearTimeout(timer)
  }, [id])
  return <Celebration card={card && { ...card, icon: ICONS[card.tone] }} />
}
