/**
 * Gives a short buzz, through the native shell once setNativeHaptics has been called with one, and
 * otherwise through the browser's vibration. Callers use `haptic`, which starts `feel`, returns
 * without waiting and drops a failure.
 */
export type HapticKind = 'tap' | 'tick' | 'success' | 'warn' | 'error' | 'celebrate'

export interface NativeHaptics {
  notification: (options: { type: 'SUCCESS' | 'WARNING' | 'ERROR' }) => Promise<unknown>
  impact: (options: { style: 'LIGHT' | 'MEDIUM' }) => Promise<unknown>
}

let native: NativeHaptics | undefined

/** Called once at start-up, inside the native shell. */
export function setNativeHaptics(haptics: NativeHaptics | undefined): void {
  native = haptics
}

const NOTICES = { success: 'SUCCESS', warn: 'WARNING', error: 'ERROR', celebrate: 'SUCCESS' } as const
/**
 * `tap` and `warn` have no pattern, so they get the 8 ms of `feel`.
 */
const PATTERNS: Readonly<Partial<Record<HapticKind, number | number[]>>> = {
  success: [10, 40, 18],
  error: [30, 30, 30],
  tick: 14,
  celebrate: [18, 40, 28],
}

export function haptic(kind: HapticKind = 'tap'): void {
  void feel(kind).catch(() => undefined)
}

/**
 * Being async, it turns even a thrown error into a rejection, which `haptic` catches.
 */
async function feel(kind: HapticKind): Promise<void> {
  if (!native) {
    // Safari has no vibration.
    ;(navigator as Partial<Navigator>).vibrate?.(PATTERNS[kind] ?? 8)
  } else if (kind === 'tap' || kind === 'tick') {
    await native.impact({ style: kind === 'tick' ? 'MEDIUM' : 'LIGHT' })
  } else {
    await native.notification({ type: NOTICES[kind] })
  }
}
