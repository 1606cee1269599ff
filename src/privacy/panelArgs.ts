import type { Person } from '#app/contacts/people.ts'
import type { PortfolioRow } from '#portfolio/core/portfolio.ts'
import type { StealthRecipient } from '#privacy/stealth/resolveStealth.ts'

declare module '#app/navigation/PanelArgs.ts' {
  interface PanelArgs {
    stealthsend: {
      recipient: StealthRecipient
      initialAmount?: string | undefined
      /** A token's address. */
      initialToken?: string | undefined
    }
    /** `to`: somebody comes to pay this name. `person`: whom it means, where the wallet knows them. */
    privatemonad: { to?: string; person?: Person }
    /** `moves`: somebody comes to move what was paid. */
    privatereceive: { moves?: boolean }
    /** With a recipient it opens at a private payment. */
    confidential: { initialTo?: string | undefined; initialAmount?: string | undefined }
    privacy: {
      /** Such as "zec" or "xmr". */
      initialOutputId?: string | undefined
      initialFrom?: { chainId: PortfolioRow['chainId']; address: string } | undefined
    }
  }
}
