import { KovraFault } from '#passwords/core/KovraFault.ts'
import { attempt } from '#lib/attempt.ts'
import { wipe } from '#lib/bytes/wipe.ts'
import type { SlotContent } from '#passwords/core/slots/unlockSlot.ts'

import { idleTimeText } from './autoLock.ts'
import type { Device } from './Device.ts'
import { LOCKED } from './errors.ts'
import { type KovraState, NO_OPEN_VAULT } from './KovraState.ts'
import { OpenSession } from './OpenSession.ts'

/** A vault that is being set up holds secrets too, so it keeps the idle timer running and goes with a lock. */
export interface Draft {
  /** Whether it was dropped; one that is being saved is not. */
  readonly cancel: () => boolean
}

const SYNC_EVERY_MS = 120_000
const TOUCH_EVERY_MS = 1000
export const LOCKED_WHILE_OPENING = 'Kovra locked before it finished opening. Unlock it again'
export const SETUP_STOPPED =
  'Setup stopped when Kovra locked. The keys it had made were wiped and nothing was saved: start again.'

/** Opens and locks, one session at a time, and runs the timers. A lock always wins over whatever is still waiting. */
export class Sessions {
  current: OpenSession | undefined
  draft: Draft | undefined
  readonly #device: Device
  #lockGen = 0
  #lastTouch = 0
  #idleTimer: ReturnType<typeof setTimeout> | undefined
  #syncTimer: ReturnType<typeof setInterval> | undefined

  constructor(device: Device) {
    this.#device = device
  }

  need(): OpenSession {
    if (!this.current) throw new KovraFault('locked', LOCKED)
    return this.current
  }

  /** Answers with a function that tells whether a lock has come since. */
  watchLock(): () => boolean {
    const started = this.#lockGen
    return () => this.#lockGen !== started
  }

  /** Takes the root over, and wipes it if it fails. Shows the local copy; the caller starts the sync. */
  async open(secret: SlotContent): Promise<OpenSession> {
    const device = this.#device
    this.lock()
    const wasLocked = this.watchLock()
    let session: OpenSession
    let stoppedImport: KovraState['stoppedImport']
    try {
      const kept = {
        localCopy: await device.readLocalCopy(),
        typed: await device.readWaiting('typed'),
        captures: await device.readWaiting('captures'),
      }
      stoppedImport = await device.readStoppedImport()
      if (wasLocked()) throw new KovraFault('lockedOpening', LOCKED_WHILE_OPENING)
      session = new OpenSession(device, secret, kept, () => this.touch())
    } catch (error) {
      wipe(secret.root)
      device.set({ phase: this.current ? 'unlocked' : device.closedPhase() })
      throw error
    }
    this.current = session
    this.#startTimers(session)
    const { vault, keys } = session
    device.set({
      phase: 'unlocked',
      vaultId: vault.me,
      storageAddress: keys.storageAddress,
      lockedReason: null,
      stoppedImport,
      autofillSave: session.captures[0] ?? null,
    })
    session.refresh()
    return session
  }

  lock(reason?: string): void {
    const device = this.#device
    const session = this.current
    this.#lockGen++
    this.current = undefined
    clearTimeout(this.#idleTimer)
    clearInterval(this.#syncTimer)
    this.#idleTimer = undefined
    session?.close()
    const wasSettingUp = this.draft?.cancel()
    device.set({
      lockSeq: device.state.lockSeq + 1,
      ...(wasSettingUp && reason !== undefined && { lockedReason: SETUP_STOPPED }),
      ...(session && { ...NO_OPEN_VAULT, phase: device.closedPhase(), lockedReason: reason ?? null }),
    })
    if (session) attempt(() => device.platform.onLock?.())
  }

  /** Called on every press, so it restarts the timer at most once a second. */
  touch(): void {
    const restedMs = Date.now() - this.#lastTouch
    // A timer doesn't count the time that the device sleeps, and after that it may be anybody.
    if (this.#idleTimer !== undefined && restedMs >= this.#device.state.autoLockMs) this.#lockIdle()
    else if (Math.abs(restedMs) >= TOUCH_EVERY_MS || this.#idleTimer === undefined) this.restartIdleTimer()
  }

  restartIdleTimer(): void {
    const idleMs = this.#device.state.autoLockMs
    this.#lastTouch = Date.now()
    clearTimeout(this.#idleTimer)
    this.#idleTimer = undefined
    if (idleMs > 0 && (this.current || this.draft))
      this.#idleTimer = setTimeout(() => this.#lockIdle(), idleMs)
  }

  #lockIdle(): void {
    this.lock(`Kovra locked after ${idleTimeText(this.#device.state.autoLockMs)} without activity.`)
  }

  #startTimers(session: OpenSession): void {
    const { syncEveryMs = SYNC_EVERY_MS } = this.#device.options
    const isHidden = () => typeof document !== 'undefined' && document.hidden
    if (syncEveryMs > 0) this.#syncTimer = setInterval(() => void (isHidden() || session.sync()), syncEveryMs)
    this.restartIdleTimer()
  }
}
