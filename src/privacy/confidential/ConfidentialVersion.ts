// Where the three protocol versions of hidden balances meet. What one changes on chain is a call: `sendMonadCalls`
// signs and sends for all.

import type { EvmCall } from '#chains/evm/examineCall.ts'
import type { ConfidentialKeys } from '#core/privacy/confidential/confidentialKeys.ts'
import type { WalletAccount } from '#keyring/core/walletAccount.ts'
import type { KeyringCalls } from '#keyring/protocol.ts'
import type { Hex } from '#lib/encoding/hex.ts'

/** Whose balance it is, with the key ring that holds its keys. */
export interface ConfidentialOwner {
  readonly account: WalletAccount
  readonly keyring: Pick<
    KeyringCalls,
    | 'signEvmTransaction'
    | 'getConfidentialViewCredentials'
    | 'getConfidentialV2Credentials'
    | 'mailSealStore'
    | 'mailOpenStore'
  >
}

/** One address in one wrapper, as the chain has it. */
export interface AccountState {
  /** Commitment to the hidden balance; 0 before the first update. */
  readonly commit: bigint
  /** The balance, encrypted to its owner; 0 before the first update. */
  readonly selfCt: bigint
  /** Updates so far. */
  readonly nonce: bigint
  /** The oldest queued entry that no update has folded into the balance, and the index of the next one to come. */
  readonly head: bigint
  readonly tail: bigint
}

/** A queued entry as its owner reads it. */
export interface PendingEntry {
  readonly index: bigint
  /** "skipped" is a note that doesn't open with the owner's key. */
  readonly kind: 'deposit' | 'note' | 'skipped'
  /** 0 for a skipped one. */
  readonly amount: bigint
  /** 0 for everything but a note. */
  readonly blinding: bigint
  /** Kind and value as the queue has them. */
  readonly packed: bigint
  /** Who sent the note. */
  readonly from?: string | undefined
  /** It was skipped, since its bytes are no note of a format that this wallet knows. */
  readonly unknownFormat?: boolean
}

export interface AccountView {
  /** What has been folded in. */
  readonly available: bigint
  readonly incoming: bigint
  readonly total: bigint
  readonly pendingCount: number
  readonly unreadable: number
}

export interface ReadAccount {
  readonly state: AccountState
  /** The whole queue, from the head on. */
  readonly unconsumed: readonly PendingEntry[]
  readonly view: AccountView
  readonly context: bigint
}

/** Versions 2 and 3. Version 1 has a Grumpkin key in its place. */
export interface ConfidentialRegistration {
  readonly tag: bigint
  readonly kemKey: Hex
  /** For an account that belongs to whoever holds its key: the one token that it takes, and the least deposit. */
  readonly bearer?: { readonly token: Hex; readonly floor: bigint } | null
}

/** What one update does beside folding in up to eight queued entries; nothing means only that. */
export interface UpdateRequest {
  readonly send?: { readonly to: Hex; readonly amount: bigint }
  readonly withdraw?: { readonly to: Hex; readonly amount: bigint; readonly asNative: boolean }
}

/** An update that was decided on what the chain said, and that has sent nothing yet. */
export interface PreparedUpdate {
  /** The folded balance after it. */
  readonly newBalance: bigint
  /** The whole balance after it, with what still waits in the queue. */
  readonly left: bigint
  /** Unreadable payments that it passes over for good. */
  readonly skipped: number
  /** Makes and checks the proof, in seconds; `onStep` hears what it is doing. Throws before anything is sent. */
  readonly prove: (onStep?: (doing: string) => void) => Promise<EvmCall>
}

export interface LoadedBalance extends Pick<AccountView, 'total' | 'incoming' | 'pendingCount'> {
  /** What can be used of the total without giving up a payment that doesn't open. */
  readonly reach: bigint
  readonly unreadable: readonly Pick<PendingEntry, 'index' | 'from'>[]
}

export interface Deposit {
  readonly token: Hex
  readonly amount: bigint
  /** Paid in the network's own coin. */
  readonly native: boolean
  /** Whose hidden balance grows; the payer's by default. */
  readonly to?: Hex
}

export interface ConfidentialVersion {
  readonly version: 1 | 2 | 3
  /** What the wrapper keeps of every deposit and withdrawal, for people: "0.35%". */
  readonly fee: string
  readonly afterFee: (amount: bigint) => bigint
  /** Its updates are large transactions. */
  readonly largeUpdates: boolean
  /** Throws when that can't be read. */
  readonly deployed: () => Promise<boolean>
  readonly registered: (address: string) => Promise<boolean>
  /** Not in version 1, which knows no offline keys. */
  readonly registration?: (address: string) => Promise<ConfidentialRegistration | null>
  readonly wrapperFor: (token: Hex) => Promise<Hex | null>
  readonly load: (owner: ConfidentialOwner, wrapper: Hex) => Promise<LoadedBalance>
  /** `keys` only from version 2 on; the account's own by default. */
  readonly registerCall: (owner: ConfidentialOwner, keys?: ConfidentialKeys) => Promise<EvmCall>
  readonly createWrapperCall: (token: Hex) => EvmCall
  /** Throws when the recipient wouldn't be credited. The approval is the sender's to make. */
  readonly depositCall: (payer: Hex, wrapper: Hex, deposit: Deposit) => Promise<EvmCall>
  /**
   * Throws a `UserError` for what can't be done, and an `UnreadableNotesError` while it would lose payments whose indexes
   * aren't in `confirmedSkips`.
   */
  readonly prepareUpdate: (
    owner: ConfidentialOwner,
    wrapper: Hex,
    request: UpdateRequest,
    confirmedSkips?: readonly bigint[],
  ) => Promise<PreparedUpdate>
  /** Times one proof of a made-up update. Nothing is sent. */
  readonly selfTest: () => Promise<{ ms: number }>
}
