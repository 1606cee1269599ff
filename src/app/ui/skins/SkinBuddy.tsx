import { type ComponentType, lazy, Suspense } from 'react'

import { resolveSkin } from '#app/settings/core/skinChoice.ts'
import type { BuddyId } from '#app/settings/core/skins.ts'
import { useSettingsStore } from '#app/settings/settings.ts'
import { useLandscape } from '#app/ui/scene/useLandscape.ts'

const BuddyStage = lazy<ComponentType<{ buddy: BuddyId; onCard: boolean }>>(() =>
  import('#app/ui/scene/BuddyStage.tsx').then(
    (file) => ({ default: file.BuddyStage }),
    () => ({ default: () => null }),
  ),
)

/** The small companion of some skins, above the balance. A wide window has no room for it. */
export function SkinBuddy({ onCard = false }: { onCard?: boolean }) {
  const buddy = useSettingsStore((settings) => resolveSkin(settings.skin).buddy)
  const landscape = useLandscape()
  if (!buddy || landscape) return null
  return (
    <Suspense fallback={<div style={{ height: onCard ? 160 : 148 }} />}>
      <BuddyStage buddy={buddy} onCard={onCard} />
    </Suspense>
  )
}
