import { sendKeys } from '#config/storageKeys/send.ts'
import { isRecord } from '#lib/isRecord.ts'
import { readLocalList, writeLocalList } from '#lib/localList.ts'
import type { Place } from '#portfolio/core/lostAddresses.ts'

const KEEP = 50

/** Whose address was copied from a post, perhaps to pay them, and on which network they write. */
export function readAuthors(): Place[] {
  return readLocalList(sendKeys.authors).filter(
    (one): one is Place =>
      isRecord(one) && typeof one['network'] === 'string' && typeof one['address'] === 'string',
  )
}

export function noteAuthor(network: 'monad' | 'lens', address: string): void {
  try {
    const others = readAuthors().filter((one) => one.network !== network || one.address !== address)
    writeLocalList(sendKeys.authors, [{ network, address }, ...others].slice(0, KEEP))
  } catch {
    // Without the record only a warning is missing.
  }
}
