import type { ComponentType } from 'react'

import type { PanelId } from '#app/navigation/PanelId.ts'
import { PairSendButton } from '#security/pairing/PairSendButton.tsx'
import { ExtensionSitesSection } from '#guard/extension/ExtensionSitesSection.tsx'
import { OfflineRelaySection } from '#mesh/screens/OfflineRelaySection.tsx'
import { PasskeyBackupSection } from '#security/passkeys/PasskeyBackupSection.tsx'
import { PasskeyAccountsSection } from '#security/smartAccount/screens/PasskeyAccountsSection.tsx'

import type { SectionProps } from './SectionProps.ts'
import { AboutSection } from './sections/AboutSection.tsx'
import { DangerSection } from './sections/DangerSection.tsx'
import { ExportKeysSection } from './sections/ExportKeysSection.tsx'
import { GaslessUndoSection } from './sections/GaslessUndoSection.tsx'
import { KeySection } from './sections/KeySection.tsx'
import { LanguageSection } from './sections/LanguageSection.tsx'
import { LookSection } from './sections/LookSection.tsx'
import { MoneroSection } from './sections/MoneroSection.tsx'
import { NetworksSection } from './sections/NetworksSection.tsx'
import { NodeProvidersSection } from './sections/NodeProvidersSection.tsx'
import { PostQuantumSection } from './sections/PostQuantumSection.tsx'
import { PrivacySection } from './sections/PrivacySection.tsx'
import { SafetySection } from './sections/SafetySection.tsx'
import { SavedSection } from './sections/SavedSection.tsx'
import { SitesSection } from './sections/SitesSection.tsx'
import { ZcashSection } from './sections/ZcashSection.tsx'

export interface SettingsSection {
  id: string
  Draw: ComponentType<SectionProps>
  /** Only shown where the app has this feature. */
  of?: PanelId
}

/** What people look for comes first: on a wide screen it stands above all the rest. */
export const SECTIONS: readonly (readonly SettingsSection[])[] = [
  [
    { id: 'language', Draw: LanguageSection },
    { id: 'look', Draw: LookSection },
    { id: 'privacy', Draw: PrivacySection },
    { id: 'safety', Draw: SafetySection },
    { id: 'passkeyBackup', Draw: PasskeyBackupSection },
    { id: 'pairing', Draw: PairSendButton },
  ],
  [
    { id: 'passkeyAccount', Draw: PasskeyAccountsSection },
    { id: 'saved', Draw: SavedSection },
    { id: 'sites', Draw: SitesSection },
    { id: 'extensionSites', Draw: ExtensionSitesSection },
    { id: 'gasless', Draw: GaslessUndoSection },
    { id: 'offlineRelay', Draw: OfflineRelaySection },
    {
      id: 'ordinals',
      Draw: () => <KeySection title="sec.ordinals" field="ordiscanApiKey" words="ordinals" />,
      of: 'nfts',
    },
    {
      id: 'tokenDiscovery',
      Draw: () => <KeySection title="sec.tokenDiscovery" field="etherscanApiKey" words="etherscan" />,
    },
    { id: 'networks', Draw: NetworksSection },
    { id: 'nodeProviders', Draw: NodeProvidersSection },
    { id: 'postQuantum', Draw: PostQuantumSection, of: 'pqsend' },
    { id: 'monero', Draw: MoneroSection },
    { id: 'zcash', Draw: ZcashSection, of: 'zcash' },
    { id: 'exportKeys', Draw: ExportKeysSection },
    { id: 'about', Draw: AboutSection },
    { id: 'danger', Draw: DangerSection },
  ],
]
