import { useState } from 'react'

import { onLock } from '#app/session/sessionHooks.ts'

const drafts = new Map<string, string>()
onLock(() => drafts.clear())

function keep(key: string, text: string): void {
  if (text === '') drafts.delete(key)
  else drafts.set(key, text)
}

/** What is typed into a conversation, or for a new one. Whoever looks at something else and comes back finds their words again. */
export function useDraft(key: string) {
  const [draft, setDraft] = useState(() => drafts.get(key) ?? '')
  const write = (text: string) => {
    keep(key, text)
    setDraft(text)
  }
  /** Takes the text out of the field once `store` has it. The next one may be begun behind it. */
  const hand = async <Stored>(text: string, store: () => Promise<Stored>): Promise<Stored> => {
    // Whoever comes back meanwhile must not find it again, and send it twice.
    drafts.delete(key)
    const stored = await store().catch((error: unknown) => {
      if (!drafts.has(key)) keep(key, text)
      throw error
    })
    const rest = (now: string) =>
      now.trimStart().startsWith(text) ? now.trimStart().slice(text.length).trimStart() : now
    keep(key, rest(drafts.get(key) ?? ''))
    setDraft(rest)
    return stored
  }
  return { draft, write, hand }
}
