import { sendKeys } from '#config/storageKeys/send.ts'
import { readLocalList, writeLocalList } from '#lib/localList.ts'

const KEEP = 20

/** Whom the user has paid, the latest first. */
export function readRecents(): string[] {
  return readLocalList(sendKeys.recents).filter((one) => typeof one === 'string')
}

/** Called after every payment that went through. */
export function recordRecent(recipient: string): void {
  const address = recipient.trim()
  if (!address) return
  try {
    const others = readRecents().filter((one) => one !== address)
    writeLocalList(sendKeys.recents, [address, ...others].slice(0, KEEP))
  } catch {
    // The list only spares typing.
  }
}
