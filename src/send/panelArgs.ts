import type { PortfolioRow } from '#portfolio/core/portfolio.ts'

declare module '#app/navigation/PanelArgs.ts' {
  interface PanelArgs {
    nearsend: { initialTo?: string | undefined; initialAmount?: string | undefined }
    send: {
      /** The holding to begin with. */
      initial?: PortfolioRow | undefined
      initialTo?: string | undefined
      /** With a holding and a recipient, the panel opens at the review. */
      initialAmount?: string | undefined
    }
  }
}
