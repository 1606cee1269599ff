import { useCallback, useState } from 'react'

import { onLock } from '#app/session/sessionHooks.ts'

import { useSection } from './useSection.ts'

const drafts = new Map<string, string>()
onLock(() => drafts.clear())

/** Whoever leaves a sheet to give the persona money finds their words again. An empty text forgets them. */
export function useDraftText(field: string, otherwise = ''): [text: string, write: (text: string) => void] {
  const { accountId, persona } = useSection().writer
  const key = `${accountId} ${persona} ${field}`
  const [text, setText] = useState(drafts.get(key) ?? otherwise)
  const write = useCallback(
    (next: string) => {
      if (next === '') drafts.delete(key)
      else drafts.set(key, next)
      setText(next)
    },
    [key],
  )
  return [text, write]
}
