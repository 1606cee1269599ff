import { MainView } from '#shell/MainView.tsx'

import { WithOutsideData } from './WithOutsideData.tsx'

export function OpenWallet() {
  return (
    <WithOutsideData>
      <MainView />
    </WithOutsideData>
  )
}
