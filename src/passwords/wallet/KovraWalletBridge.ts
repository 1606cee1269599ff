import type { KovraAutofillBridge } from '#app/session/platform/kovraAutofill.ts'
import type { FileOutcome } from '#app/ui/saveTextFile.ts'
import type { KeyringCalls } from '#keyring/protocol.ts'

export interface KovraWalletBridge {
  readonly kv: {
    readonly get: (key: string) => Promise<unknown>
    readonly set: (key: string, value: unknown) => Promise<unknown>
    readonly del: (key: string) => Promise<unknown>
  }
  readonly keyring: Pick<
    KeyringCalls,
    | 'state'
    | 'kovraWalletRef'
    | 'kovraSealDevice'
    | 'kovraOpenDevice'
    | 'kovraRecoverySeedKey'
    | 'isOwnSecret'
  >
  /** "Require Face ID to sign", for whoever opens the passwords. Throws the refusal. */
  readonly confirmPerson: () => Promise<void>
  readonly random: (length: number) => Uint8Array
  readonly onWalletLock: (listener: () => void) => () => void
  /** The native app left the screen. */
  readonly onPutAway?: (listener: () => void) => () => void
  readonly android?: KovraAutofillBridge | undefined
  readonly noteActivity: () => void
  readonly copy: (text: string, clearAfterMs?: number) => Promise<boolean>
  readonly openTab: (address: string) => void
  readonly saveFile: (name: string, text: string) => Promise<FileOutcome>
  /** Asks the person whether a download arrived. */
  readonly confirmSaved: (name: string) => Promise<boolean>
  readonly onChanged: (what: 'profile' | 'removed' | 'deviceKey') => void
}
