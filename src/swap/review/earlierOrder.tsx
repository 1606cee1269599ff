import { WarningBox } from '#app/ui/WarningBox.tsx'

import { reviewT } from './texts.ts'

/**
 * Names an order at a swap service that is paid and not settled, before the same coins are swapped again: after a reload
 * nothing else on the screen would.
 */
export const earlierOrder = (order: { sum: string; symbol: string } | undefined) =>
  order && <WarningBox>{reviewT('earlier.open', order)}</WarningBox>
