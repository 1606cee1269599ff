import { useModalLock } from '#app/ui/useModalLock.ts'

/** While it is there, Escape and going back lead to what would be lost, not out of the panel. */
export function StepBack({ onBack }: { onBack: () => void }) {
  useModalLock(onBack)
  return null
}
