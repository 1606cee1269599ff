import { ActivityPreview } from '#portfolio/activity/ActivityPreview.tsx'
import { useActivity } from '#portfolio/activity/useActivity.ts'
import type { SimpleBridge } from '#simple/bridge.ts'

export function Activity({
  bridge: { account, openActivity },
  hidden,
}: {
  bridge: SimpleBridge
  hidden: boolean
}) {
  const { data: rows } = useActivity(account)
  if (!rows || rows.length === 0) return null
  return (
    <div className={hidden ? 'z-hidden' : undefined} aria-hidden={hidden || undefined}>
      <ActivityPreview account={account} count={5} onSeeAll={openActivity} />
    </div>
  )
}
