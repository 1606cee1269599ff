/*
 * Renders the main view as the child of the outside-data wrapper.
 */
import { MainView } from '#app/shell/MainView.tsx'

import { WithOutsideData } from './WithOutsideData.tsx'

export function OpenWallet() {
  return (
    <WithOutsideData>
      <MainView />
    </WithOutsideData>
  )
}
