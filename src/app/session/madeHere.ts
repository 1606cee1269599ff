import { appKeys } from '#config/storageKeys/app.ts'
import { attempt } from '#lib/attempt.ts'

const JUST_MS = 24 * 3_600_000

/** For a wallet whose phrase was made on this device, and not brought to it. */
export function noteMadeHere(walletId: string): void {
  attempt(() => localStorage.setItem(appKeys.madeHere, `${walletId} ${Date.now()}`))
}

/** Nobody can have paid it before today, so a network that doesn't answer hides no money. */
export function isJustMade(walletId: string | undefined): boolean {
  const [id, at] = attempt(() => localStorage.getItem(appKeys.madeHere))?.split(' ') ?? []
  return id === walletId && Date.now() - Number(at) < JUST_MS
}
