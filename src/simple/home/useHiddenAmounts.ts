import { useState, type RefObject } from 'react'

import { haptic } from '#app/ui/motion/haptic.ts'
import { scrambleReveal } from '#app/ui/motion/scrambleText.ts'
import { simpleKeys } from '#config/storageKeys/simple.ts'

const RECORD = simpleKeys.hide

/** Whether sums are covered. They blur when the total has turned into shades, not before. */
export function useHiddenAmounts(): {
  hidden: boolean
  toggle: (figure: RefObject<Element | null>, text: string) => Promise<void>
} {
  const [hidden, setHidden] = useState(readHidden)
  return {
    hidden,
    toggle: async (figure, text) => {
      haptic('tick')
      storeHidden(!hidden)
      await scrambleReveal(figure.current, !hidden, text)
      setHidden(!hidden)
    },
  }
}

function readHidden(): boolean {
  try {
    return localStorage.getItem(RECORD) === '1'
  } catch {
    return false
  }
}

function storeHidden(hidden: boolean): void {
  try {
    localStorage.setItem(RECORD, hidden ? '1' : '0')
  } catch {
    // The choice holds until the wallet is closed.
  }
}
