import { Icon } from '#app/ui/Icon.tsx'
import { useKovra } from '#passwords/screens/KovraContext.ts'
import { useRelativeTime } from '#passwords/screens/parts/useRelativeTime.ts'
import { useKovraT } from '#passwords/screens/texts.ts'
import { saidText } from '#passwords/session/said.ts'

export function VaultControls() {
  const { controller } = useKovra()
  const t = useKovraT()
  return (
    <>
      <SyncChip />
      <button
        className="z-chip kovra-control"
        type="button"
        aria-label={t('lock')}
        onClick={() => controller.lock()}
      >
        <Icon name="lock" small />
        <span>{t('lock')}</span>
      </button>
    </>
  )
}

function SyncChip() {
  const { controller, state } = useKovra()
  const t = useKovraT()
  const relativeTime = useRelativeTime()
  const { syncing, syncError, lastSync } = state
  const settled = lastSync === null ? t('sync.never') : t('sync.done', { time: relativeTime(lastSync) })
  const label = syncing ? t('sync.running') : syncError ? t('sync.failed') : settled
  return (
    <button
      className="z-chip kovra-control"
      type="button"
      data-warns={syncError ? '' : undefined}
      title={syncError ? saidText(syncError) : undefined}
      aria-label={t('sync.now', { label })}
      disabled={syncing}
      onClick={() => void controller.sync()}
    >
      <Icon name={syncError ? 'offline' : 'refresh'} small />
      <span>{label}</span>
    </button>
  )
}
