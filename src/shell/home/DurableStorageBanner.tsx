import { useState } from 'react'

import { useWalletStore } from '#app/session/useWalletStore.ts'
import { BottomSheet } from '#app/ui/BottomSheet.tsx'
import { PanelBar } from '#app/ui/PanelBar.tsx'
import { Row } from '#app/ui/Row.tsx'
import { Rows } from '#app/ui/Rows.tsx'
import { BackupFileDialog } from '#security/backup/BackupFileDialog.tsx'
import { useIsBackedUp } from '#security/useIsBackedUp.ts'
import { useSavedBackup } from '#security/useSavedBackup.ts'
import { useSimpleT } from '#simple/texts.ts'

/** For who has no backup on a browser that may throw the wallet away. */
export function DurableStorageBanner() {
  const t = useSimpleT()
  const mayBeForgotten = useWalletStore((wallet) => wallet.booted && !wallet.durableStorage)
  const isBackedUp = useIsBackedUp()
  const [, noteBackup] = useSavedBackup()
  const [saving, setSaving] = useState(false)
  const close = () => setSaving(false)
  if (!mayBeForgotten || isBackedUp) return null
  return (
    <div data-notice={t('durable.title')} data-notice-tone="care">
      <Rows>
        <Row
          icon="shield"
          name={t('durable.title')}
          note={t('durable.wallet')}
          go={t('durable.walletCta')}
          onClick={() => setSaving(true)}
        />
        {saving && (
          <BottomSheet label={t('durable.title')} onClose={close}>
            <PanelBar title={t('durable.title')} onClose={close} />
            <p className="z-text">{t('durable.wallet')}</p>
            <BackupFileDialog startOpen onDone={noteBackup} onCancel={close} />
          </BottomSheet>
        )}
      </Rows>
    </div>
  )
}
