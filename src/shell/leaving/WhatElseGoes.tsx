import { useEffect, useState } from 'react'

import type { LeavingNote } from '#app/session/LeavingNote.ts'
import { useWalletStore } from '#app/session/useWalletStore.ts'
import { Notice } from '#app/ui/Notice.tsx'
import { ROOMS } from '#shell/wiring/rooms.ts'

/** Before this device's wallet goes: what its recovery phrase doesn't bring back, as each room tells it. */
export function WhatElseGoes() {
  const accounts = useWalletStore((wallet) => wallet.accounts)
  const [notes, setNotes] = useState<readonly LeavingNote[]>([])
  useEffect(() => {
    let isShown = true
    const rooms = ROOMS.map(async (room) => (await room.goesWithWallet?.(accounts)) ?? [])
    void Promise.allSettled(rooms).then((told) => {
      const all = told.flatMap((one) => (one.status === 'fulfilled' ? one.value : []))
      if (isShown) setNotes(all.toSorted((one, other) => one.tone.localeCompare(other.tone)))
    })
    return () => {
      isShown = false
    }
  }, [accounts])
  // Several rooms have orders that a service settles.
  return [...new Map(notes.map((note) => [note.text, note])).values()].map(({ tone, text }) => (
    <Notice key={text} tone={tone}>
      {text}
    </Notice>
  ))
}
