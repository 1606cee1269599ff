import './orders.css'

import { ConfirmButton } from '#app/ui/ConfirmButton.tsx'
import type { PressProps } from '#app/ui/PressButton.tsx'

/**
 * Green buys or goes long, red sells or goes short. It rests as a `ConfirmButton` does, and looks so: when it appears, shows
 * another coin or an order has ended. What the person types or switches isn't in `about`, and takes no pause.
 */
export function SideButton({ isBuy, ...press }: PressProps & { isBuy: boolean; about: readonly unknown[] }) {
  return <ConfirmButton {...press} className={isBuy ? 'z-btn--buy' : 'z-btn--sell'} />
}
