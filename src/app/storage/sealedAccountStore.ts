// Lists that belong to one account and tell whom it talks to. They rest sealed by the signing worker under a key of that
// account, so another account, or a copy of the store, reads nothing.

import { appKeys } from '#config/storageKeys/app.ts'
import { bytesTo0x, hexToBytes, type Hex } from '#lib/encoding/hex.ts'
import { bytesToUtf8, utf8ToBytes } from '#lib/encoding/utf8.ts'
import { isRecord } from '#lib/isRecord.ts'
import { kvStore } from '#lib/kvStore.ts'
import { withLock } from '#lib/withLock.ts'

/** The signing worker. What was sealed under one label doesn't open under another. */
export interface AccountSealer {
  mailSealStore: (accountId: string, label: string, data: Hex) => Promise<Hex>
  mailOpenStore: (accountId: string, label: string, sealed: Hex) => Promise<Hex>
}

export interface SealedAccountStore<Content> {
  /** Never fails: what is absent or doesn't open reads as empty. */
  read: () => Promise<Content>
  /** One at a time, in all tabs. Fails rather than write over something that doesn't open. */
  change: (change: (content: Content) => Content) => Promise<void>
  /** Writes whatever was there before. */
  replace: (content: Content) => Promise<void>
  remove: () => Promise<void>
}

/** `name` is also the label: lower-case letters, digits and hyphens, 32 at most. */
export function sealedAccountStore<Content>(
  sealer: AccountSealer,
  accountId: string,
  name: string,
  empty: Content,
): SealedAccountStore<Content> {
  const key = `${appKeys.accountStore}${accountId}:${name}`
  const alone = <T>(work: () => Promise<T>) => withLock(key, work)

  const open = async (): Promise<Content> => {
    const sealed = await kvStore.get(key)
    if (sealed === undefined) return empty
    return fromText(
      bytesToUtf8(hexToBytes(await sealer.mailOpenStore(accountId, name, sealed as Hex))),
    ) as Content
  }
  const write = async (content: Content): Promise<void> => {
    await kvStore.set(
      key,
      await sealer.mailSealStore(accountId, name, bytesTo0x(utf8ToBytes(toText(content)))),
    )
  }

  return {
    read: () => open().catch(() => empty),
    change: (change) => alone(async () => write(change(await open()))),
    replace: (content) => alone(() => write(content)),
    remove: () => alone(() => kvStore.del(key)),
  }
}

function toText(content: unknown): string {
  return JSON.stringify(content, (_, value: unknown) =>
    typeof value === 'bigint' ? { $big: String(value) } : value,
  )
}

function fromText(text: string): unknown {
  return JSON.parse(text, (_, value: unknown) =>
    isRecord(value) && typeof value['$big'] === 'string' ? BigInt(value['$big']) : value,
  )
}
