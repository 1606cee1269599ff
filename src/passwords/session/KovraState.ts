import type { AutofillSave } from '#app/session/platform/kovraAutofill.ts'
import type { Said } from '#passwords/core/KovraFault.ts'
import type { Member, Rights } from '#passwords/core/sharing/members.ts'
import type { ListedEntry } from '#passwords/core/vault/listEntries.ts'
import type { PendingGrant } from '#passwords/core/vault/VaultState.ts'

export type UnlockMethod = 'passkey' | 'device'
/** The second recovery part; "unknown" on a device that took the vault up through a passkey. */
export type RecoveryMode = 'phrase' | 'wallet' | 'unknown'

export interface SetupView {
  readonly vault: number
  readonly vaultId: string
  readonly unlock: UnlockMethod
  readonly kitCode: string
  readonly kitFileName: string
  readonly kitSaved: boolean
  /** `null` when the wallet is the second part. */
  readonly words: readonly string[] | null
  /** Which word has to be typed back, from 0. */
  readonly confirmIndex: number
  readonly phraseConfirmed: boolean
  readonly walletLabel: string | null
  /** The wallet has a vault already, which the person may have wanted to open. */
  readonly hasOther: boolean
}

export interface FolderSummary {
  readonly id: string
  readonly name: string
  readonly mine: boolean
  readonly shared: boolean
  readonly rights: Rights
  readonly owner: string
  readonly members: readonly Pick<Member, 'vault' | 'rights'>[]
  /** A change of members whose key rotation hasn't finished. */
  readonly pending: {
    readonly removing: readonly string[]
    readonly adding: readonly string[]
    readonly items: { readonly done: number; readonly total: number } | null
  } | null
}

/** What the screens draw. Replaced as a whole on every change. */
export interface KovraState {
  readonly phase: 'loading' | 'welcome' | 'locked' | 'unlocked'
  readonly passkeysSupported: boolean
  readonly needsPin: boolean
  readonly unlockMethod: UnlockMethod | null
  readonly recoveryMode: RecoveryMode | null
  /** No recovery slot waits to be posted. Until then nothing is saved. */
  readonly recoveryLive: boolean
  readonly recoveryError: Said | null
  readonly pendingSlots: number
  /** 0 is never. */
  readonly autoLockMs: number
  readonly passkeyCount: number
  readonly hasDeviceSlot: boolean
  readonly vaultIndex: number
  readonly vaultId: string | null
  readonly storageAddress: string | null
  readonly lockedReason: string | null
  /** Grows with every lock; screens forget typed secrets when it changes. */
  readonly lockSeq: number
  readonly draft: SetupView | null
  readonly folders: readonly FolderSummary[]
  readonly entries: readonly ListedEntry[]
  readonly grants: readonly PendingGrant[]
  /** Writers whose items were set aside for an impossible revision. */
  readonly ignored: readonly {
    readonly folder: string
    readonly folderName: string
    readonly writer: string
  }[]
  readonly syncing: boolean
  readonly syncError: Said | null
  readonly lastSync: number | null
  /** A save waits for `answerSelfPay`. */
  readonly selfPay: {
    readonly reason: Said
    readonly address: string
    /** In wei, of a save that costs much more than usual. */
    readonly fee: bigint | null
  } | null
  /** How many items are being saved or deleted. */
  readonly saving: number
  /** How many changes of a folder's members the person waits for. */
  readonly changingMembers: number
  readonly importing: { readonly saved: number; readonly total: number } | null
  readonly stoppedImport: StoppedImport | null
  readonly autofillSave: AutofillSave | null
}

export interface StoppedImport {
  readonly saved: number
  readonly total: number
  /** Of the file, where nothing else is missing. */
  readonly unreadRows?: readonly number[]
}

export const NO_OPEN_VAULT = {
  vaultId: null,
  storageAddress: null,
  folders: [],
  entries: [],
  grants: [],
  ignored: [],
  syncing: false,
  syncError: null,
  lastSync: null,
  selfPay: null,
  saving: 0,
  changingMembers: 0,
  importing: null,
  stoppedImport: null,
  autofillSave: null,
} satisfies Partial<KovraState>
