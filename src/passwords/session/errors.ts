import { KovraFault, type Said } from '#passwords/core/KovraFault.ts'

import { asSentence } from './asSentence.ts'
import type { RecoveryMode } from './KovraState.ts'

/** The platform refused the device key: a wrong PIN, a cancelled prompt, a locked wallet. */
export class UnlockCancelledError extends KovraFault {
  override readonly name = 'UnlockCancelledError'

  /** Without a `code`, the platform's own words are shown. */
  constructor(message = '', code = message ? 'words' : 'unlockCancelled') {
    super(code, message, { words: asSentence(message) })
  }
}

/** Its message is a whole sentence for the person. */
export class PasskeyUnavailableError extends Error {
  override readonly name = 'PasskeyUnavailableError'
}

export class DeviceKeyMissing extends KovraFault {
  override readonly name = 'DeviceKeyMissing'

  constructor(recovery: RecoveryMode) {
    const inner = { code: recovery === 'wallet' ? 'yourWallet' : 'yourPhrase' }
    super('keyGone', "this device's unlock key is gone", { inner })
  }
}

export class RecoveryPendingError extends KovraFault {
  override readonly name = 'RecoveryPendingError'

  constructor(lastFailure: Said | null) {
    const waits = { code: 'recoveryPending' }
    const message = 'nothing was saved: the recovery slot is not on chain yet'
    if (lastFailure) super('lastTry', message, { first: waits, inner: lastFailure })
    else super(waits.code, message)
  }
}

export class RelayError extends Error {
  override readonly name = 'RelayError'
  /** The HTTP status; 0 when the relay couldn't be reached. */
  readonly status: number

  /** In the relay's own words. */
  readonly reason: string

  constructor(status: number, reason: string) {
    super(reason || `the Kovra relay answered ${status}`)
    this.status = status
    this.reason = reason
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
