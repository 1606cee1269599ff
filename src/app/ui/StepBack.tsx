import { useModalLock } from './useModalLock.ts'

/** A page that follows another on the same surface: Escape and a press beside it lead back there instead of closing all. */
export function StepBack({ onBack }: { onBack: () => void }) {
  useModalLock(onBack)
  return null
}
