import { useState } from 'react'

import { useBiometricWords } from '#app/session/platform/biometricWords.ts'
import { useAccountName } from '#app/session/useAccountName.ts'
import { layoutSpecOf } from '#app/settings/core/layoutChoice.ts'
import { lazyScreen } from '#app/ui/lazyScreen.ts'
import { haptic } from '#app/ui/motion/haptic.ts'
import { PanelBar } from '#app/ui/PanelBar.tsx'
import { Row } from '#app/ui/Row.tsx'
import { Rows } from '#app/ui/Rows.tsx'
import { passkeySupported } from '#keyring/client/passkeys/passkeySupported.ts'
import { BackupFileDialog } from '#security/backup/BackupFileDialog.tsx'
import { hasSavedBackup } from '#security/backup/savedBackup.ts'
import { useSafety } from '#security/useSafety.ts'
import { Loading } from '#simple/Loading.tsx'
import type { SheetProps } from '#simple/sheets/sheet.ts'

import { HomeBase } from './HomeBase.tsx'
import { SafetyCard } from './SafetyCard.tsx'
import { useYouT } from './texts.ts'

const ThemeStudio = lazyScreen(
  () => import('#settings/themes/ThemeStudio.tsx').then((file) => file.ThemeStudio),
  () => <Loading />,
)
const LayoutStudio = lazyScreen(
  () => import('#settings/layouts/LayoutStudio.tsx').then((file) => file.LayoutStudio),
  () => <Loading />,
)
const SettingsPanel = lazyScreen(
  () => import('#settings/SettingsPanel.tsx').then((file) => file.SettingsPanel),
  () => <Loading />,
)

type View = 'main' | 'themes' | 'layout' | 'settings' | 'safety' | 'words'

export function You({ bridge, close, saving = false }: SheetProps & { saving?: boolean | undefined }) {
  const t = useYouT()
  const [view, setView] = useState<View>('main')
  const back = () => setView('main')
  if (view === 'main') return <Main bridge={bridge} close={close} startSaving={saving} onView={setView} />
  return (
    <>
      {(view === 'themes' || view === 'layout') && (
        <PanelBar title={t(`you.${view}`)} onBack={back} onClose={() => close()} />
      )}

      {view === 'themes' && <ThemeStudio />}
      {view === 'layout' && (
        <LayoutStudio
          // A power layout replaces this shell, so it is saved only once the sheet has closed.
          onApply={(choice, save) => (layoutSpecOf(choice).shell === 'power' ? close(save) : save())}
        />
      )}
      {(view === 'settings' || view === 'safety' || view === 'words') && (
        <SettingsPanel
          embedded
          sought={view === 'words' ? 'reveal' : view === 'safety' ? view : undefined}
          onBack={back}
          onClose={back}
          onShell={close}
        />
      )}
    </>
  )
}

function Main({
  bridge,
  close,
  startSaving,
  onView,
}: Pick<SheetProps, 'bridge' | 'close'> & { startSaving: boolean; onView: (view: View) => void }) {
  const t = useYouT()
  const nameOf = useAccountName()
  const safety = useSafety()
  const { Name: bio, withIt } = useBiometricWords()
  const [saving, setSaving] = useState(startSaving)
  const show = (view: View) => () => {
    haptic()
    onView(view)
  }
  const leave = (then: () => void) => () => {
    haptic()
    close(then)
  }
  return (
    <>
      <PanelBar title={t('you.title')} onClose={() => close()} />
      <div className="simple-you">
        {bridge.accountSwitcher}
        <p className="z-text">{t('you.sub', { name: nameOf(bridge.account) })}</p>
      </div>
      <SafetyCard {...safety} />
      <Rows>
        {passkeySupported() && (
          <Row
            icon="touch"
            name={t('you.bio.title', { bio })}
            note={t(
              safety.passkey === undefined
                ? 'you.bio.checking'
                : safety.passkey
                  ? 'you.bio.on'
                  : 'you.bio.off',
            )}
            go
            onClick={show('safety')}
          />
        )}
        <Row
          icon="file"
          name={t('you.backupFile')}
          note={t(
            safety.backup ? 'you.backup.done' : hasSavedBackup() ? 'you.backup.old' : 'you.backup.todo',
          )}
          go
          onClick={() => {
            haptic('tick')
            setSaving(!saving)
          }}
        />
        {saving && (
          <div className="simple-backup">
            <BackupFileDialog
              startOpen
              onDone={() => {
                safety.noteBackup()
                setSaving(false)
              }}
              onCancel={() => setSaving(false)}
            />
            <p className="z-note">{t('you.backup.note')}</p>
          </div>
        )}
        <Row icon="key" name={t('you.words.title')} note={t('you.words.detail')} go onClick={show('words')} />
        <Row
          icon="lock"
          name={t('you.lock.title')}
          note={safety.passkey ? t('you.lock.detail', { withIt }) : t('you.lock.password')}
          go
          onClick={leave(bridge.lock)}
        />
      </Rows>
      <Rows>
        <Row
          icon="palette"
          name={t('you.themes')}
          note={t('you.themes.detail')}
          go
          onClick={show('themes')}
        />
        <Row icon="nfts" name={t('you.layout')} note={t('you.layout.detail')} go onClick={show('layout')} />
        {bridge.has('receipts') && (
          <Row
            icon="check"
            name={t('you.receipts.title')}
            note={t('you.receipts.detail')}
            go
            onClick={leave(() => bridge.open('receipts'))}
          />
        )}
        <Row
          icon="settings"
          name={t('you.settings.title')}
          note={t('you.settings.detail')}
          go
          onClick={show('settings')}
        />
      </Rows>
      <HomeBase />
      <Rows>
        <Row
          icon="terminal"
          name={t('you.power.title')}
          note={t('you.power.detail')}
          go={t('you.power.switch')}
          onClick={() => {
            haptic('tick')
            close(bridge.switchToPower)
          }}
        />
      </Rows>
    </>
  )
}
