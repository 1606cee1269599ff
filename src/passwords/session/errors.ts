import type { RecoveryMode } from './KovraState.ts'

/** The platform refused the device key: a wrong PIN, a cancelled prompt, a locked wallet. */
export class UnlockCancelledError extends Error {
  override readonly name = 'UnlockCancelledError'
}

/** Its message is a whole sentence for the person. */
export class PasskeyUnavailableError extends Error {
  override readonly name = 'PasskeyUnavailableError'
}

export class DeviceKeyMissing extends Error {
  override readonly name = 'DeviceKeyMissing'

  constructor(recovery: RecoveryMode) {
    super(
      "This device's unlock key is gone. Android removes it when a new fingerprint or face is added, and clearing " +
        "the app's or browser's data removes it too. Your vault is safe on chain: recover it here with your " +
        `Recovery Kit and ${recovery === 'wallet' ? 'your ZELVAR wallet' : 'your recovery phrase'}.`,
    )
  }
}

export class RecoveryPendingError extends Error {
  override readonly name = 'RecoveryPendingError'

  constructor(lastFailure: string | null) {
    const waits = 'Nothing was saved: Kovra saves only once your recovery slot is on chain.'
    super(lastFailure ? `${waits} Last try: ${lastFailure}` : waits)
  }
}

export class RelayError extends Error {
  override readonly name = 'RelayError'
  /** The HTTP status; 0 when the relay couldn't be reached. */
  readonly status: number

  constructor(status: number, message: string) {
    super(message)
    this.status = status
  }
}

/** Before it was signed: this post costs more than it may. */
export class DearPostError extends Error {
  override readonly name = 'DearPostError'
  /** The most that it can cost, in wei. */
  readonly fee: bigint

  constructor(fee: bigint) {
    super('this save costs more than you agreed to')
    this.fee = fee
  }
}

export const LOCKED = 'Kovra is locked. Unlock it and try again.'
