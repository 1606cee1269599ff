// Lists that tell whom an account talks to. They rest sealed by the signing worker under a key of that account, so
// another account, or a copy of the store, reads nothing.

import { appKeys } from '#config/storageKeys/app.ts'
import type { KeyringCalls } from '#keyring/protocol.ts'
import type { Hex } from '#lib/encoding/hex.ts'
import { hexToUtf8, utf8ToHex } from '#lib/encoding/utf8Hex.ts'
import { isRecord } from '#lib/isRecord.ts'
import { kvStore } from '#lib/kvStore.ts'
import { withLock } from '#lib/withLock.ts'

/** The signing worker. What was sealed under one label doesn't open under another. */
export type AccountSealer = Pick<KeyringCalls, 'mailSealStore' | 'mailOpenStore'>

export interface SealedAccountStore<Content> {
  /** Only an absent record is empty. One that doesn't open fails, so that nobody takes it for a fresh start. */
  read: () => Promise<Content>
  /** One at a time, in all tabs. Fails rather than write over something that doesn't open. */
  change: (change: (content: Content) => Content) => Promise<void>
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
    return fromText(hexToUtf8(await sealer.mailOpenStore(accountId, name, sealed as Hex))) as Content
  }
  const write = async (content: Content): Promise<void> => {
    await kvStore.set(key, await sealer.mailSealStore(accountId, name, utf8ToHex(toText(content))))
  }

  return {
    read: open,
    change: (change) => alone(async () => write(change(await open()))),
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
