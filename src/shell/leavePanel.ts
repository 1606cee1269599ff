import { motionFactor } from '#app/ui/motion/motionFactor.ts'
import { playShatterBurst } from '#app/ui/motion/playShatterBurst.ts'

const LEAVE_MS = 340

/** Lets the closed panel fade, and calls `gone` when it has. Returns what keeps it, as another one opens meanwhile. */
export function leavePanel(gone: () => void): () => void {
  const { dataset } = document.documentElement
  const panel = document.querySelector('.panel')
  const ms = Math.round(LEAVE_MS * motionFactor())
  dataset['panelLeaving'] = '1'
  if (panel && ms > 0) void playShatterBurst(panel, 1.1)
  const timer = setTimeout(gone, ms)
  return () => {
    clearTimeout(timer)
    delete dataset['panelLeaving']
  }
}
