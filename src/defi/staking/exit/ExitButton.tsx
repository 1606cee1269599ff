import { ConfirmButton } from '#app/ui/ConfirmButton.tsx'

import type { ExitButtonId, ExitRun, ExitTask } from './useExitRun.ts'

interface ExitButtonProps {
  id: ExitButtonId
  runner: ExitRun
  task: ExitTask
  disabled?: boolean
  /** Why there is nothing to send yet. */
  missing?: string | null
  /** The sum that the button promises. If it changes under the finger, the press doesn't count. */
  sum?: string | undefined
  children: string
}

export function ExitButton({
  id,
  runner: { action, button, run },
  task,
  disabled = false,
  missing,
  sum = '',
  children,
}: ExitButtonProps) {
  const busy = button === id && action.busy
  return (
    <ConfirmButton
      about={[children, sum]}
      variant={id === 'main' ? 'primary' : 'ghost'}
      busy={busy}
      missing={missing}
      disabled={!busy && (disabled || action.blocked)}
      onClick={() => run(id, task)}
    >
      {busy ? action.status : children}
    </ConfirmButton>
  )
}
