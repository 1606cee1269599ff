/*
 * Composes the settings page from independent sections: unlocking, autofill, recovery, vault
 * facts, relay, automatic lock and removal. The sections take what they need from the Kovra
 * context, so the screen passes them nothing except the Android bridge. Changes go through the
 * controller, and the sections draw what its state then says. Only the relay's health is fetched
 * and held here, as it is not part of that state.
 */
import { useEffect, useState } from 'react'

import { BigButton } from '#app/ui/BigButton.tsx'
import { CopyRow } from '#app/ui/CopyRow.tsx'
import { Facts } from '#app/ui/Facts.tsx'
import { Notice } from '#app/ui/Notice.tsx'
import { Rows } from '#app/ui/Rows.tsx'
import { Section } from '#app/ui/Section.tsx'
import { SelectRow } from '#app/ui/SelectRow.tsx'
import { useKovra } from '#passwords/screens/KovraContext.ts'
import { Banner } from '#passwords/screens/parts/Banner.tsx'
import { ErrorLine } from '#passwords/screens/parts/ErrorLine.tsx'
import { Heading } from '#passwords/screens/parts/Heading.tsx'
import { shortId } from '#passwords/screens/parts/names.ts'
import { RetryRecovery } from '#passwords/screens/parts/RetryRecovery.tsx'
import { useCopy } from '#passwords/screens/parts/useCopy.ts'
import { useRelativeTime } from '#passwords/screens/parts/useRelativeTime.ts'
import { useTask } from '#passwords/screens/parts/useTask.ts'
import { useKovraT } from '#passwords/screens/texts.ts'
import { AUTO_LOCK_CHOICES_MS, idleTimeText } from '#passwords/session/autoLock.ts'
import { localizeKovraText } from '#passwords/session/localizeKovraText.ts'
import { saidText } from '#passwords/session/said.ts'

import { AboutSection } from './AboutSection.tsx'
import { AutofillSection } from './AutofillSection.tsx'
import { SettingsSection } from './SettingsSection.tsx'
import { Status } from './Status.tsx'
import { useVaultSettingsT } from './texts.ts'
import { UnlockSection } from './UnlockSection.tsx'

/**
 * The keys double as the type of the relay's status and as the suffixes of its texts, so a new
 * status needs an entry here and a text. An undefined tone gives a neutral notice.
 */
const RELAY_TONES = {
  checking: undefined,
  on: 'good',
  off: 'wait',
  unreachable: 'wait',
  'not-used': undefined,
} as const

/**
 * The autofill section exists only where the platform offers the Android bridge; elsewhere nothing
 * takes its place.
 */
export function SettingsScreen() {
  const { android } = useKovra().platform
  const shared = useKovraT()
  return (
    <div className="kovra-page">
      <Heading>{shared('tab.settings')}</Heading>
      <UnlockSection />
      {android && <AutofillSection android={android} />}
      <RecoverySection />
      <VaultSection />
      <RelaySection />
      <AutoLockSection />
      <AboutSection />
    </div>
  )
}

/**
 * While the recovery is live, this says by which means it works, with a text of its own for an
 * unset mode. Otherwise the banner shows the last error, or that the recovery is still waiting
 * when there is none, and offers a retry.
 */
function RecoverySection() {
  const { recoveryLive, recoveryMode, recoveryError } = useKovra().state
  const t = useVaultSettingsT()
  const shared = useKovraT()
  return (
    <SettingsSection title={t('recovery')} note={t('recovery.note')}>
      {recoveryLive ? (
        <>
          <Notice tone="good">{t('recovery.live')}</Notice>
          <p>{t(`recovery.${recoveryMode ?? 'unknown'}`)}</p>
        </>
      ) : (
        <Banner kind="bad" title={shared('recovery.title')} action={<RetryRecovery />}>
          {recoveryError ? saidText(recoveryError) : t('recovery.waits')}
        </Banner>
      )}
    </SettingsSection>
  )
}

/**
 * Facts for support and for the curious: the identifiers, the shell with its version, the last
 * sync and what is still pending. A sync error stands beside the time of the last sync and does
 * not replace it, so both can be seen.
 */
function VaultSection() {
  const { state, platform } = useKovra()
  const { vaultId, storageAddress, lastSync, syncError, pendingSlots: count } = state
  const t = useVaultSettingsT()
  const shared = useKovraT()
  const copy = useCopy()
  const relativeTime = useRelativeTime()
  // The row shows a shortened value, but copies the whole one. `ends` is how many characters
  // `shortId` keeps at either end. A null value draws no row. Both values are public, hence
  // `copy.plain`, which does not promise to clear the clipboard.
  const idRow = (name: 'vaultId' | 'storageAddress', value: string | null, ends: number) =>
    value && (
      <CopyRow label={shared(name)} copyLabel={shared(`${name}.copy`)} value={value} code copy={copy.plain}>
        {shortId(value, ends)}
      </CopyRow>
    )
  return (
    <Section title={t('vault')}>
      <div className="z-group">
        <Rows>
          {idRow('vaultId', vaultId, 8)}
          {idRow('storageAddress', storageAddress, 6)}
        </Rows>
        <Facts
          pane
          facts={{
            [t('vault.device')]: `${platform.shell} · ${platform.version}`,
            [t('vault.sync')]: (
              <>
                {relativeTime(lastSync)}
                {syncError && <span className="z-bad"> ({saidText(syncError)})</span>}
              </>
            ),
            [t('vault.pending')]:
              count > 1 ? t('vault.slots', { count }) : t(count === 1 ? 'vault.slot' : 'vault.nothing'),
          }}
        />
        <p className="z-note">{t('vault.note')}</p>
      </div>
    </Section>
  )
}

/**
 * Asks for the relay's health when the section mounts and shows `checking` until the answer is
 * there. It does not poll, so a later change shows only when the section is mounted again.
 */
function RelaySection() {
  const { controller } = useKovra()
  const t = useVaultSettingsT()
  const [status, setStatus] = useState<keyof typeof RELAY_TONES>('checking')
  // `void` makes the effect return undefined. Returning the promise would hand React something
  // that is not a cleanup function.
  useEffect(() => void controller.relayHealth().then(setStatus), [controller])
  return (
    <SettingsSection title={t('relay')} note={t('relay.note')}>
      <Status tone={RELAY_TONES[status]}>
        {status === 'checking' ? t('checking') : t(`relay.${status}`)}
      </Status>
    </SettingsSection>
  )
}

/**
 * Lets the person choose the idle time before the vault locks, or lock it now. The choice shown
 * comes from the controller's state, so a change that fails leaves the old one in place with an
 * error below.
 */
function AutoLockSection() {
  const { controller, state, platform } = useKovra()
  const t = useVaultSettingsT()
  const { error, run } = useTask()
  // The time in force is added to the offered ones, so that the row can show it even when it is
  // not a standard choice. With choices of 60000 and 300000 and a stored 120000, the list is
  // 60000, 120000, 300000; a stored 60000 is not doubled, thanks to the set.
  const times = [...new Set([...AUTO_LOCK_CHOICES_MS, state.autoLockMs])]
    .filter((ms) => ms > 0)
    .toSorted((a, b) => a - b)
  // Zero stands for never locking. It was filtered out of the times above, which keeps it from
  // being worded as a duration, and comes last here.
  const options = [
    ...times.map((ms) => ({ id: ms, text: localizeKovraText(idleTimeText(ms)) })),
    { id: 0, text: t('autoLock.never') },
  ]
  return (
    <Section title={t('autoLock')}>
      <div className="z-group">
        <Rows>
          <SelectRow
            label={t('autoLock.after')}
            options={options}
            chosen={state.autoLockMs}
            onChoose={(ms) => run(() => controller.setAutoLock(ms))}
          />
        </Rows>
        {platform.shell === 'zelvar' && <p className="z-note">{t('autoLock.wallet')}</p>}
        <ErrorLine error={error} />
        <BigButton variant="ghost" icon="lock" onClick={() => controller.lock()}>
          {t('autoLock.now')}
        </BigButton>
      </div>
    </Section>
  )
}
