import type { PortfolioRow } from '#portfolio/core/portfolio.ts'

import type { PayLinkPayload } from './pay/core/payLink.ts'
import type { PayPrefill } from './pay/core/payPrefill.ts'
import type { NamedPerson } from './rules/judgeName.ts'

declare module '#app/navigation/PanelArgs.ts' {
  interface PanelArgs {
    nearsend: { initialTo?: string | undefined; initialAmount?: string | undefined }
    pay: PayPrefill & {
      mode?: 'anyone' | 'link' | 'request' | 'mine' | undefined
      /** A link that was opened: it decides what the screen shows. */
      payload?: PayLinkPayload | undefined
      /** In whose conversation it stood. */
      sender?: NamedPerson | undefined
    }
    receive: { initialChain?: string | undefined }
    send: {
      /** The holding to begin with. */
      initial?: PortfolioRow | undefined
      initialTo?: string | undefined
      /** What "Max" leaves in the account beside its usual rest, in base units. */
      keepRaw?: bigint | undefined
      /** With a holding and a recipient, the panel opens at the review. */
      initialAmount?: string | undefined
    }
  }
}
