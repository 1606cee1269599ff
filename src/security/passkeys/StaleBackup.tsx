import { useState } from 'react'

import { useWalletStore } from '#app/session/useWalletStore.ts'
import { BottomSheet } from '#app/ui/BottomSheet.tsx'
import { lazyScreen } from '#app/ui/lazyScreen.ts'
import { PanelBar } from '#app/ui/PanelBar.tsx'
import { Row } from '#app/ui/Row.tsx'
import { Rows } from '#app/ui/Rows.tsx'
import { goesWithWallet } from '#security/secrets/goesWithWallet.ts'
import { useBackup } from '#security/useIsBackedUp.ts'

import { usePasskeyBackupT } from './backupTexts.ts'

const PasskeyBackupSection = lazyScreen(() =>
  import('./PasskeyBackupSection.tsx').then((file) => file.PasskeyBackupSection),
)

/** On home, for a wallet with more than one phrase brings back, of which no backup holds all. */
export function StaleBackup() {
  const t = usePasskeyBackupT()
  // An account of the same phrase comes back without it.
  const isMore = useWalletStore(({ accounts }) => goesWithWallet(accounts).length > 0)
  const isStale = useBackup() === 'stale' && isMore
  const [isOpen, setIsOpen] = useState(false)
  const close = () => setIsOpen(false)
  if (!isStale && !isOpen) return null
  return (
    <div data-notice={t('pb.home')} data-notice-tone="care">
      <Rows>
        <Row
          icon="shield"
          name={t('pb.home')}
          note={t('pb.homeNote')}
          go={t('pb.update')}
          onClick={() => setIsOpen(true)}
        />
      </Rows>
      {isOpen && (
        <BottomSheet label={t('pb.home')} onClose={close}>
          <PanelBar title={t('pb.home')} onClose={close} />
          <PasskeyBackupSection />
        </BottomSheet>
      )}
    </div>
  )
}
