import { sendKeys } from '#config/storageKeys/send.ts'
import { readLocalList, writeLocalList } from '#lib/localList.ts'

const KEEP = 50

/** Whose address was copied from a post, perhaps to pay them. They may write as a persona, whose key moves no tokens. */
export function readAuthors(): string[] {
  return readLocalList(sendKeys.authors).filter((one) => typeof one === 'string')
}

export function noteAuthor(address: string): void {
  try {
    const others = readAuthors().filter((one) => one !== address)
    writeLocalList(sendKeys.authors, [address, ...others].slice(0, KEEP))
  } catch {
    // Only a warning hangs on it.
  }
}
