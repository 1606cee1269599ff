import './orders.css'

import { ConfirmButton } from '#app/ui/ConfirmButton.tsx'
import type { PressProps } from '#app/ui/PressButton.tsx'

/** Green buys or goes long, red sells or goes short. `about` is as for `ConfirmButton`. */
export function SideButton({ isBuy, ...press }: PressProps & { isBuy: boolean; about: readonly unknown[] }) {
  return <ConfirmButton {...press} className={isBuy ? 'z-btn--buy' : 'z-btn--sell'} />
}
