// Pages beside the wallet, each at an address of its own. They open without the terms and without a wallet.

import type { ComponentType } from 'react'

import { extensionApprovalId } from '#app/session/platform/extensionRuntime.ts'
import { lazyScreen } from '#app/ui/lazyScreen.ts'
import { AGENT_ROUTE, VERIFY_ROUTE } from '#config/deployment/agentIdentity.ts'
import { RECOVER_ROUTE, SMART_ACCOUNT_ROUTE } from '#config/deployment/passkeyPages.ts'
import { PAY_ROUTE } from '#config/deployment/payLinks.ts'

export interface SpecialPage {
  isAt: (address: URL) => boolean
  /** Loaded when it is first drawn. */
  Page: ComponentType
}

/** A slash at the end changes nothing; a longer path is another page. */
export const atPath =
  (path: string) =>
  ({ pathname }: URL): boolean =>
    pathname.replace(/\/+$/, '') === path

/** The first that fits is shown instead of the wallet. A feature adds its page as a line. */
const SPECIAL_PAGES: readonly SpecialPage[] = [
  {
    isAt: atPath(VERIFY_ROUTE),
    Page: lazyScreen(() => import('#receipts/verify/VerifyReceipt.tsx').then((file) => file.VerifyReceipt)),
  },
  {
    isAt: atPath(AGENT_ROUTE),
    Page: lazyScreen(() => import('#receipts/identity/AgentIdentity.tsx').then((file) => file.AgentIdentity)),
  },
  {
    isAt: atPath(SMART_ACCOUNT_ROUTE),
    Page: lazyScreen(() =>
      import('#security/smartAccount/screens/SmartAccountLearn.tsx').then((file) => file.SmartAccountLearn),
    ),
  },
  {
    isAt: atPath(RECOVER_ROUTE),
    Page: lazyScreen(() => import('#send/pay/page/RecoverPage.tsx').then((file) => file.RecoverPage)),
  },
  {
    isAt: atPath(PAY_ROUTE),
    Page: lazyScreen(() => import('#send/pay/page/PayPage.tsx').then((file) => file.PayPage)),
  },
  {
    isAt: ({ search }) => extensionApprovalId(search) !== null,
    Page: lazyScreen(() =>
      import('#extension/approval/ExtensionApproval.tsx').then((file) => file.ExtensionApproval),
    ),
  },
]

export const specialPageAt = (address: URL, pages = SPECIAL_PAGES): SpecialPage | undefined =>
  pages.find(({ isAt }) => isAt(address))
