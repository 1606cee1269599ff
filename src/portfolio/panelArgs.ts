import type { ExternalHolding } from './core/externalHolding.ts'
import type { PortfolioRow } from './core/portfolio.ts'

declare module '#app/navigation/PanelArgs.ts' {
  interface PanelArgs {
    holding: { holding: ExternalHolding }
    holdingsend: {
      holding: ExternalHolding
      initialTo?: string | undefined
      initialAmount?: string | undefined
    }
    token: { row: PortfolioRow }
  }
}
