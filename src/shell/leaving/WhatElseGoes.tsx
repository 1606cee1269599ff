import { useEffect, useState } from 'react'

import type { LeavingNote } from '#app/session/LeavingNote.ts'
import { useWalletStore } from '#app/session/useWalletStore.ts'
import { Notice } from '#app/ui/Notice.tsx'
import { ROOMS } from '#shell/wiring/rooms.ts'
import type { RoomWiring } from '#shell/wiring/RoomWiring.ts'

/** Before this device's wallet goes: what its recovery phrase doesn't bring back, as each room tells it. */
export function WhatElseGoes() {
  const accounts = useWalletStore((wallet) => wallet.accounts)
  const [told, setTold] = useState<Readonly<Record<number, readonly LeavingNote[]>>>({})
  useEffect(() => {
    let isShown = true
    const ask = async (room: RoomWiring, place: number) => {
      const notes = await room.goesWithWallet?.(accounts).catch(() => undefined)
      if (isShown && notes) setTold((before) => ({ ...before, [place]: notes }))
    }
    // Some ask a service first, and the others don't wait for it.
    for (const [place, room] of ROOMS.entries()) void ask(room, place)
    return () => {
      isShown = false
    }
  }, [accounts])
  const notes = Object.values(told)
    .flat()
    .toSorted((one, other) => one.tone.localeCompare(other.tone))
  // Several rooms have orders that a service settles.
  return [...new Map(notes.map((note) => [note.text, note])).values()].map(({ tone, text }) => (
    <Notice key={text} tone={tone}>
      {text}
    </Notice>
  ))
}
