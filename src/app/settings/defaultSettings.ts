import { GATEWAY_BASE } from '#config/deployment/backend.ts'
import { coinNodes } from '#config/deployment/coinNodes.ts'
import type { ChainDescriptor } from '#core/chains/chains.ts'

import type { HubSort } from './core/hubSort.ts'
import { DEFAULT_LAYOUT_CHOICE, type LayoutChoice } from './core/layoutChoice.ts'
import type { Shell } from './core/layouts.ts'
import { DEFAULT_SKIN_CHOICE, type SkinChoice } from './core/skinChoice.ts'
import type { SettlementChainId } from './settlementChains.ts'

export interface AgentSettings {
  /** Empty means the model on this device. */
  cloudProviderId: string
  cloudModel: string
  cloudKey: string
  localModel: string
  /** Null means no cap for each proposed trade. */
  maxTradeUsd: number | null
  privacyEnabled: boolean
  webResearch: boolean
  disabledTools: readonly string[]
  anchorReceipts: boolean
  autopilot: boolean
  /** By the account's EVM address in lower case: how often the agent's session key was changed. */
  sessionRotation: Readonly<Record<string, number>>
  vaultEnabled: boolean
  mainAutotrade: boolean
  mainAutotradeDailyUsd: number
}

export interface MailSettings {
  /** How often the mail keys were changed. */
  rotation: number
  /** By "<account id>/<rotation>": the identities that are known to be published, each with a block that no mail precedes. */
  onboarded: Readonly<Record<string, string>>
  /** By the same keys: the block of the identity's upgrade notice, or "none". */
  upgraded: Readonly<Record<string, string>>
  paranoid: boolean
  notify: boolean
  pollSeconds: number
}

/** The whole record is kept in storage, the service keys sealed. */
export interface Settings {
  privacyMode: boolean
  hideZeroBalances: boolean
  hideSpam: boolean
  /** Upper-case symbols; a NEAR token is its upper-case symbol, "·" and its contract. */
  pinnedTokens: readonly string[]
  balanceUnit: 'usd' | 'native'
  hubSort: HubSort
  /** Always the shell of the chosen layout. */
  uiMode: Shell
  powerUser: boolean
  skin: SkinChoice
  layout: LayoutChoice
  accountCount: number
  /** Positions shift when accounts come and go, so the id says which account is selected; "" when none was. */
  activeAccountId: string
  activeAccountIndex: number
  perpsAcknowledged: boolean
  hyperliquidAcknowledged: boolean
  meshRelay: boolean

  autoLockMinutes: number
  /** Signing, revealing and exporting ask for a passkey first. */
  biometricSign: boolean
  /** The wallet is removed after so many failed unlocks in a row; 0 never removes it. */
  panicAfterFails: number
  pqAccountEnabled: boolean

  settlementChain: SettlementChainId
  useManagedRpc: boolean
  userNetworks: readonly ChainDescriptor[]
  rpcOverrides: Readonly<Record<string, string>>
  chainEnabled: Readonly<Record<string, boolean>>
  /** Chain ids that the network itself confirmed. */
  chainIdOverrides: Readonly<Record<string, number>>
  alchemyKey: string
  heliusKey: string
  etherscanApiKey: string
  ordiscanApiKey: string
  moneroLws: string
  moneroNode: string
  zcashExplorer: string

  agent: AgentSettings
  mail: MailSettings
}

export const DEFAULT_SERVICE_URLS = {
  moneroLws: `${GATEWAY_BASE}/mlws`,
  moneroNode: coinNodes.moneroNode,
  zcashExplorer: coinNodes.zcashExplorer,
}

export const DEFAULT_SETTINGS: Settings = {
  privacyMode: false,
  hideZeroBalances: true,
  hideSpam: true,
  pinnedTokens: [],
  balanceUnit: 'usd',
  hubSort: 'value',
  uiMode: 'simple',
  powerUser: false,
  skin: DEFAULT_SKIN_CHOICE,
  layout: DEFAULT_LAYOUT_CHOICE,
  accountCount: 1,
  activeAccountId: '',
  activeAccountIndex: 0,
  perpsAcknowledged: false,
  hyperliquidAcknowledged: false,
  meshRelay: false,

  autoLockMinutes: 30,
  biometricSign: false,
  panicAfterFails: 0,
  pqAccountEnabled: false,

  settlementChain: 'monad',
  useManagedRpc: true,
  userNetworks: [],
  rpcOverrides: {},
  chainEnabled: {},
  chainIdOverrides: {},
  alchemyKey: '',
  heliusKey: '',
  etherscanApiKey: '',
  ordiscanApiKey: '',
  ...DEFAULT_SERVICE_URLS,

  agent: {
    cloudProviderId: '',
    cloudModel: '',
    cloudKey: '',
    localModel: '',
    maxTradeUsd: null,
    privacyEnabled: true,
    webResearch: false,
    disabledTools: [],
    anchorReceipts: false,
    autopilot: false,
    sessionRotation: {},
    vaultEnabled: false,
    mainAutotrade: false,
    mainAutotradeDailyUsd: 100,
  },
  mail: { rotation: 0, onboarded: {}, upgraded: {}, paranoid: false, notify: true, pollSeconds: 5 },
}
