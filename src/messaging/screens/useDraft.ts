import { useEffect, useState } from 'react'

import { onLock } from '#app/session/sessionHooks.ts'
import type { Mailer } from '#messaging/Mailer.ts'
import { newestOwnText } from '#messaging/mailThreads.ts'

type Drafts = Readonly<Record<string, string>>

/** By account and place. An empty one is known to be empty. */
const drafts = new Map<string, string>()
onLock(() => drafts.clear())

/** What is to be stored, until its write begins. */
const unsaved = new Map<string, string>()

async function save({ accountId, stores }: Mailer, place: string, text: string): Promise<void> {
  const key = keyOf(accountId, place)
  const isQueued = unsaved.has(key)
  unsaved.set(key, text)
  if (isQueued) return
  const change = ({ [place]: before = '', ...others }: Drafts) => {
    const latest = unsaved.get(key) ?? before
    unsaved.delete(key)
    return latest === '' ? others : { ...others, [place]: latest }
  }
  await stores.changeMailDrafts(accountId, change).catch(() => void unsaved.delete(key))
}

const keyOf = (accountId: string, place: string) => `${accountId} ${place}`

/** There again after a look at something else, a lock or a reload. */
export function useDraft(mailer: Mailer, place: string) {
  const { accountId } = mailer
  const key = keyOf(accountId, place)
  const [draft, setDraft] = useState(() => drafts.get(key) ?? '')
  useEffect(() => {
    if (drafts.has(key)) return undefined
    let isShown = true
    const show = async () => {
      const { [place]: stored = '' } = await mailer.stores.loadMailDrafts(accountId)
      // The app was closed right after it was sent: found here, it would be sent twice.
      const isSent = stored !== '' && stored.trim() === (await newestOwnText(mailer).catch(() => undefined))
      if (!isShown || drafts.has(key)) return
      const text = isSent ? '' : stored
      drafts.set(key, text)
      setDraft(text)
      if (isSent) await save(mailer, place, '')
    }
    show().catch(() => undefined)
    return () => void (isShown = false)
  }, [accountId, mailer, place, key])

  const keep = (text: string) => {
    drafts.set(key, text)
    return save(mailer, place, text)
  }
  const write = (text: string) => {
    void keep(text)
    setDraft(text)
  }
  /** Takes the text out of the field once `store` has it. The next one may be begun behind it. */
  const hand = async <Stored>(text: string, store: () => Promise<Stored>): Promise<Stored> => {
    // Whoever comes back meanwhile must not find it again, and send it twice. After a reload it is there until it is stored.
    drafts.set(key, '')
    const stored = await store().catch((error: unknown) => {
      if (!drafts.get(key)) void keep(text)
      throw error
    })
    const rest = (now: string) =>
      now.trimStart().startsWith(text) ? now.trimStart().slice(text.length).trimStart() : now
    await keep(rest(drafts.get(key) ?? ''))
    setDraft(rest)
    return stored
  }
  return { draft, write, hand }
}
