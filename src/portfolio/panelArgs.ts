import type { PortfolioRow } from './core/portfolio.ts'

declare module '#app/navigation/PanelArgs.ts' {
  interface PanelArgs {
    token: { row: PortfolioRow }
  }
}
