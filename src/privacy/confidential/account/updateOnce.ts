import type { Hex } from '#lib/encoding/hex.ts'
import { HIDDEN_CHANGE } from '#portfolio/private/hiddenBalances.ts'

/** Two updates of one hidden balance on the same state would make one of them worthless. */
export const updateOnce = (wrapper: Hex): string => HIDDEN_CHANGE + wrapper.toLowerCase()
