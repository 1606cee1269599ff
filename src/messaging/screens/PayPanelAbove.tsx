import { createPortal } from 'react-dom'

import type { PanelProps } from '#app/navigation/PanelArgs.ts'
import { lazyScreen } from '#app/ui/lazyScreen.ts'
import { usePortfolio } from '#portfolio/usePortfolio.ts'

const PayPanel = lazyScreen(() => import('#send/pay/panel/PayPanel.tsx').then((file) => file.PayPanel))

/** Over the conversation, which is still there afterwards. */
export function PayPanelAbove(props: PanelProps<'pay'>) {
  const { data: portfolio } = usePortfolio(props.account)
  return createPortal(<PayPanel portfolio={portfolio} {...props} />, document.body)
}
