import { renderRichText } from '#app/i18n/renderRichText.tsx'
import { useWalletStore } from '#app/session/useWalletStore.ts'
import { enabledNetworks } from '#app/settings/networks.ts'
import { useSettingsStore } from '#app/settings/settings.ts'
import { AccountCard } from '#shell/accounts/AccountCard.tsx'
import { ChainIcon } from '#app/ui/ChainIcon.tsx'
import { Notice } from '#app/ui/Notice.tsx'
import { Section } from '#app/ui/Section.tsx'
import { Tag } from '#app/ui/Tag.tsx'
import { COMING_SOON_CHAINS } from '#core/chains/chains.ts'
import { BackupFileDialog } from '#security/backup/BackupFileDialog.tsx'
import { useSafety } from '#security/useSafety.ts'

import { useHomeT } from './texts.ts'

/** What stands beside the money: whose it is, where it can be, and how it would survive this device. */
export function SideColumn() {
  const t = useHomeT()
  const accounts = useWalletStore((wallet) => wallet.accounts)
  return (
    <div className="z-column z-column--side">
      <Section title={t('side.accounts')}>
        <div className="z-group">
          {accounts.map((account) => (
            <AccountCard key={account.id} account={account} />
          ))}
        </div>
      </Section>
      <Networks />
      <Backup />
    </div>
  )
}

function Backup() {
  const t = useHomeT()
  const { noteBackup } = useSafety()
  return (
    <Section title={t('side.backup')}>
      <div className="z-stack">
        <div className="z-under">
          <h3 className="z-name">{t('backup.title')}</h3>
          <p className="z-note">{renderRichText(t('backup.body'), { b: (words) => <b>{words}</b> })}</p>
        </div>
        <BackupFileDialog onDone={noteBackup} />
        <Notice tone="wait" icon="warn">
          {t('backup.warn')}
        </Notice>
      </div>
    </Section>
  )
}

function Networks() {
  const t = useHomeT()
  const settings = useSettingsStore()
  const networks = enabledNetworks(settings)
  return (
    <Section
      title={t('side.networks')}
      aside={<span className="z-note">{t('side.networksCount', { count: networks.length })}</span>}
    >
      <ul className="z-networks">
        {networks.map(({ id, name, testnet, gasToken: { symbol } }) => (
          <li key={id} title={t(testnet ? 'net.titleTest' : 'net.title', { name, symbol })}>
            <ChainIcon chainId={id} size={18} />
            <span>{name}</span>
            {id === settings.settlementChain && <Tag>{t('net.home')}</Tag>}
            {testnet && <Tag>{t('net.test')}</Tag>}
          </li>
        ))}
        {COMING_SOON_CHAINS.map(({ id, name, symbol, color }) => (
          <li key={id} className="is-soon" title={t('net.comingSoon', { name })}>
            <i
              aria-hidden="true"
              style={{ borderColor: color, background: `color-mix(in srgb, ${color} 33%, transparent)` }}
            >
              {symbol.slice(0, 3)}
            </i>
            <span>{name}</span>
            <Tag>{t('net.soon')}</Tag>
          </li>
        ))}
      </ul>
    </Section>
  )
}
