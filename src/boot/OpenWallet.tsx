import { MainView } from '#shell/MainView.tsx'

import { WithOutsideData } from './WithOutsideData.tsx'

export { preloadShell } from '#shell/MainView.tsx'

export function OpenWallet() {
  return (
    <WithOutsideData>
      <MainView />
    </WithOutsideData>
  )
}
