import { resolveSkin } from '#app/settings/core/skinChoice.ts'
import type { BuddyId } from '#app/settings/core/skins.ts'
import { useSettingsStore } from '#app/settings/settings.ts'
import { lazyScreen } from '#app/ui/lazyScreen.ts'
import { useLandscape } from '#app/ui/scene/useLandscape.ts'

const BuddyStage = lazyScreen<{ buddy: BuddyId; onCard: boolean }>(
  () =>
    import('#app/ui/scene/BuddyStage.tsx').then(
      (file) => file.BuddyStage,
      () => () => null,
    ),
  ({ onCard }) => <div style={{ height: onCard ? 160 : 148 }} />,
)

/** The small companion of some skins, above the balance. A wide window has no room for it. */
export function SkinBuddy({ onCard = false }: { onCard?: boolean }) {
  const buddy = useSettingsStore((settings) => resolveSkin(settings.skin).buddy)
  const landscape = useLandscape()
  if (!buddy || landscape) return null
  return <BuddyStage buddy={buddy} onCard={onCard} />
}
