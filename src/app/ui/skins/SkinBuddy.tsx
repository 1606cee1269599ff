import { resolveSkin } from '#app/settings/core/skinChoice.ts'
import type { BuddyId } from '#app/settings/core/skins.ts'
import { useSettingsStore } from '#app/settings/settings.ts'
import { lazyScreen } from '#app/ui/lazyScreen.ts'
import { useLandscape } from '#app/ui/scene/useLandscape.ts'

const BuddyStage = lazyScreen<{ buddy: BuddyId }>(
  () =>
    import('#app/ui/scene/BuddyStage.tsx').then(
      (file) => file.BuddyStage,
      () => () => null,
    ),
  () => <div style={{ height: 148 }} />,
)

/** The small companion of some skins, above the balance. A wide window has no room for it. */
export function SkinBuddy() {
  const buddy = useSettingsStore((settings) => resolveSkin(settings.skin).buddy)
  const landscape = useLandscape()
  if (!buddy || landscape) return null
  return <BuddyStage buddy={buddy} />
}
