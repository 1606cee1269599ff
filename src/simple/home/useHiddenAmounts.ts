import { useState, type RefObject } from 'react'

import { haptic } from '#app/ui/motion/haptic.ts'
import { scrambleReveal } from '#app/ui/motion/scrambleText.ts'
import { simpleKeys } from '#config/storageKeys/simple.ts'
import { readLocalFlag, writeLocalFlag } from '#lib/localFlag.ts'

const RECORD = simpleKeys.hide

/** Whether sums are covered. They blur when the total has turned into shades, not before. */
export function useHiddenAmounts(): {
  hidden: boolean
  /** The total is turning into shades or out of them: nothing else may write it. */
  turning: boolean
  toggle: (figure: RefObject<Element | null>, text: string) => Promise<void>
} {
  const [hidden, setHidden] = useState(() => readLocalFlag(RECORD))
  const [turning, setTurning] = useState(false)
  return {
    hidden,
    turning,
    toggle: async (figure, text) => {
      haptic('tick')
      writeLocalFlag(RECORD, !hidden)
      setTurning(true)
      await scrambleReveal(figure.current, !hidden, text)
      setHidden(!hidden)
      setTurning(false)
    },
  }
}
