import { useEffect } from 'react'

import { holdModal } from './modalHolds.ts'

/** While `active`, no background work and no new version of the app gets in the person's way. */
export function useModalHold(active: boolean): void {
  useEffect(() => (active ? holdModal() : undefined), [active])
}
