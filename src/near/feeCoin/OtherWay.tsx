import { createPortal } from 'react-dom'

import type { PanelProps } from '#app/navigation/PanelArgs.ts'
import type { PanelId } from '#app/navigation/PanelId.ts'
import { PanelsContext, usePanels } from '#app/navigation/usePanels.ts'
import { lazyScreen } from '#app/ui/lazyScreen.ts'
import type { WalletAccount } from '#keyring/core/walletAccount.ts'
import { usePortfolio } from '#portfolio/usePortfolio.ts'

const ReceivePanel = lazyScreen(() =>
  import('#send/receive/ReceivePanel.tsx').then((file) => file.ReceivePanel),
)
const BuyCardPanel = lazyScreen(() =>
  import('#send/ramps/card/BuyCardPanel.tsx').then((file) => file.BuyCardPanel),
)
const NearIntentsPanel = lazyScreen(() =>
  import('#near/intents/NearIntentsPanel.tsx').then((file) => file.NearIntentsPanel),
)

export type Way =
  | { to: 'receive'; network: string }
  | { to: 'buycard' }
  | { to: 'intents'; initial: PanelProps<'intents'>['initial'] }

/** It lies over whatever lacks the coin, which waits as it was typed. */
export function OtherWay({
  account,
  way,
  onClose,
  onLeave,
}: {
  account: WalletAccount
  way: Way
  onClose: () => void
  /** The person goes on to a panel that takes the place of all this. */
  onLeave: () => void
}) {
  const panels = usePanels()
  const { data: portfolio } = usePortfolio(account)
  const open = (id: PanelId, args: object = {}) => {
    onLeave()
    panels.open(id, args)
  }
  const given = { account, onClose }
  return createPortal(
    <PanelsContext value={{ ...panels, open }}>
      {/* Over a sheet, too, and under those that it opens itself. */}
      <div style={{ position: 'relative', zIndex: 50 }}>
        {way.to === 'receive' && <ReceivePanel {...given} initialChain={way.network} />}
        {way.to === 'buycard' && <BuyCardPanel {...given} />}
        {way.to === 'intents' && <NearIntentsPanel {...given} portfolio={portfolio} initial={way.initial} />}
      </div>
    </PanelsContext>,
    document.body,
  )
}
