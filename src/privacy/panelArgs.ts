import type { PortfolioRow } from '#portfolio/core/portfolio.ts'

declare module '#app/navigation/PanelArgs.ts' {
  interface PanelArgs {
    privacy: {
      /** Such as "zec" or "xmr". */
      initialOutputId?: string | undefined
      initialFrom?: { chainId: PortfolioRow['chainId']; address: string } | undefined
    }
  }
}
