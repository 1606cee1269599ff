import { useState } from 'react'

import { useKovra } from '#passwords/screens/KovraContext.ts'

/** Typed secrets, which every lock clears. */
export function useUntilLock<Fields extends object>(
  blank: Fields,
): [Fields, (change: Partial<Fields>) => void] {
  const { lockSeq } = useKovra().state
  const [kept, setKept] = useState({ lockSeq, fields: blank })
  if (kept.lockSeq !== lockSeq) setKept({ lockSeq, fields: blank })
  // A change that was under way at the lock, such as a file being read, is dropped.
  const change = (fields: Partial<Fields>) =>
    setKept((now) => (now.lockSeq === lockSeq ? { lockSeq, fields: { ...now.fields, ...fields } } : now))
  return [kept.fields, change]
}
