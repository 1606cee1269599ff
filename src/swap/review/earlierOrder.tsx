import { WarningBox } from '#app/ui/WarningBox.tsx'

import { reviewT } from './texts.ts'

/**
 * Names an order at a swap service that is paid and not settled, before the same coins are swapped again: after a reload
 * nothing else on the screen would. `agree` asks for a tick, where nothing else does.
 */
export const earlierOrder = (
  order: { sum: string; symbol: string } | undefined,
  agree?: { text: string; checked: boolean; onChange: (checked: boolean) => void },
) => order && <WarningBox agree={agree}>{reviewT('earlier.open', order)}</WarningBox>
