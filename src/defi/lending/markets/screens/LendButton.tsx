/*
 * A button that starts one lending action and shows its news underneath.
 */
import { Button } from '#app/ui/Button.tsx'

import { ActionNews } from './ActionNews.tsx'
import { type LendAct, useLendControl } from './useLendAction.ts'

/** An action without an amount. */
export function LendButton({ act, children }: { act: LendAct; children: string }) {
  const { blocked, own, start } = useLendControl()
  // Busy only for its own action; while another control's action blocks, the button is disabled
  // instead.
  const busy = own?.busy ?? false
  return (
    <>
      <Button intent="ghost" busy={busy} disabled={blocked && !busy} onClick={() => start(act)}>
        {children}
      </Button>
      <ActionNews action={own} />
    </>
  )
}
