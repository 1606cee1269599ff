import { useState } from 'react'

import { useCommonT } from '#app/i18n/common.ts'
import { usePanels } from '#app/navigation/usePanels.ts'
import { isSessionPersistWanted, setSessionPersist } from '#app/session/keptUnlock.ts'
import { hasExtensionSessionStore } from '#app/session/platform/extensionSessionStore.ts'
import { isIosExposed } from '#app/session/platform/iosExposure.ts'
import { noteActivity } from '#app/session/useWalletStore.ts'
import { Row } from '#app/ui/Row.tsx'
import { Rows } from '#app/ui/Rows.tsx'
import { Section } from '#app/ui/Section.tsx'
import { SelectRow } from '#app/ui/SelectRow.tsx'
import { ToggleRow } from '#app/ui/ToggleRow.tsx'
import { BackupFileDialog } from '#security/backup/BackupFileDialog.tsx'
import { useSavedBackup } from '#security/useSavedBackup.ts'
import { PasskeyUnlockRows } from '#security/passkeys/PasskeyUnlockRows.tsx'
import type { SectionProps } from '#settings/SectionProps.ts'
import { useSettingsT } from '#settings/texts.ts'
import { useSetting } from '#app/ui/useSetting.ts'

const LOCK_MINUTES = [1, 5, 15, 30, 60, 120, 240]
const FAILED_UNLOCKS = [0, 5, 10, 20]

export function SafetySection({ open }: SectionProps) {
  const panels = usePanels()
  const t = useSettingsT()
  const common = useCommonT()
  const [minutes, saveMinutes] = useSetting('autoLockMinutes')
  const [fails, saveFails] = useSetting('panicAfterFails')
  const [, noteBackup] = useSavedBackup()
  const timeText = (count: number) => {
    const unit = count < 60 ? 'minute' : 'hour'
    const n = count < 60 ? count : count / 60
    return n === 1 ? t(`autoLock.${unit}.one`) : t(`autoLock.${unit}.other`, { n })
  }
  return (
    <Section id="settings-safety" title={t('sec.security')}>
      <Rows>
        <SelectRow
          bare
          icon="clock"
          label={t('autoLock.label')}
          note={t(hasExtensionSessionStore() ? 'autoLock.noteExtension' : 'autoLock.note')}
          options={LOCK_MINUTES.map((id) => ({ id, text: timeText(id) }))}
          chosen={minutes}
          // The clock that runs already takes the new time.
          onChoose={(id) => void saveMinutes(id).then(noteActivity)}
        />
        {!hasExtensionSessionStore() && <StayOpen />}
        <PasskeyUnlockRows />
        <SelectRow
          bare
          icon="warn"
          label={t('panic.label')}
          note={t('panic.note')}
          options={FAILED_UNLOCKS.map((n) => ({
            id: n,
            text: n === 0 ? common('common.off') : t('panic.after', { n }),
          }))}
          chosen={fails}
          onChoose={(n) => void saveFails(n)}
        />
        <Row
          id="settings-reveal"
          bare
          icon="key"
          name={t('security.reveal')}
          go
          onClick={() => open('reveal')}
        />
        <Row
          id="settings-restore"
          bare
          icon="file"
          name={t('title.restore')}
          go
          onClick={() => open('restore')}
        />
        {panels.has('approvals') && (
          <Row
            bare
            icon="shield"
            name={t('security.approvals')}
            go
            onClick={() => panels.open('approvals')}
          />
        )}
      </Rows>
      <BackupFileDialog onDone={noteBackup} />
    </Section>
  )
}

/** Kept by the tab and not with the other settings, since it is about this browser only. */
function StayOpen() {
  const t = useSettingsT()
  const [on, setOn] = useState(isSessionPersistWanted)
  if (isIosExposed())
    return (
      <Row bare icon="refresh" name={t('stayUnlocked.label')} note={t('stayUnlocked.iosOff')} wholeNote />
    )
  return (
    <ToggleRow
      bare
      icon="refresh"
      label={t('stayUnlocked.label')}
      note={t('stayUnlocked.note')}
      on={on}
      onChange={(next) => {
        setOn(next)
        void setSessionPersist(next)
      }}
    />
  )
}
