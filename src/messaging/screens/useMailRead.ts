import { useEffect, useState } from 'react'

import { onMailActivity } from '#messaging/mailActivity.ts'

export interface MailRead<Value> {
  /** The last one that was read; nothing before that. */
  readonly value: Value | undefined
  /** The error of the latest read. */
  readonly error: unknown
  readonly again: () => void
}

/** Reads when `read` changes, so keep it stable; with `live`, also on mail activity. No cache holds an opened message. */
export function useMailRead<Value>(read: () => Promise<Value>, { live = false } = {}): MailRead<Value> {
  const [round, setRound] = useState(0)
  const [last, setLast] = useState<{ read: unknown; value?: Value | undefined; error?: unknown }>()
  const again = () => setRound((count) => count + 1)
  useEffect(() => (live ? onMailActivity(() => setRound((count) => count + 1)) : undefined), [live])
  useEffect(() => {
    let isLatest = true
    read().then(
      (value) => isLatest && setLast({ read, value }),
      (error: unknown) =>
        isLatest &&
        setLast((before) => ({ read, error, value: before?.read === read ? before.value : undefined })),
    )
    return () => void (isLatest = false)
  }, [read, round])
  const own = last?.read === read ? last : undefined
  return { value: own?.value, error: own?.error, again }
}
