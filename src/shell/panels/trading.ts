import { proposedAmount } from '#lib/amounts/proposedFigure.ts'
import type { RoomWiring, ToolRow } from '#shell/wiring/RoomWiring.ts'

const perps =
  (view: 'hyperliquid' | 'hellotrade'): ToolRow =>
  ({ market, token, side, amount, leverage }) => ({
    view,
    args: { initial: { market: market ?? token, side, amount, leverage } },
  })

export const wiring: RoomWiring = {
  panels: {
    kuru: {
      on: 'monad',
      width: 'wide',
      load: () => import('#trading/kuru/screens/KuruPanel.tsx').then((file) => file.KuruPanel),
    },
    hyperliquid: {
      on: 'arbitrum',
      load: () =>
        import('#trading/hyperliquid/screen/HyperliquidPanel.tsx').then((file) => file.HyperliquidPanel),
    },
    hellotrade: {
      on: 'monad',
      load: () =>
        import('#trading/hellotrade/screen/HelloTradePanel.tsx').then((file) => file.HelloTradePanel),
    },
  },
  forgetAccount: async ({ evmAddress }) =>
    (await import('#trading/hellotrade/leverageMemory.ts')).forgetLeverages(evmAddress),
  tools: {
    hl_perps: perps('hyperliquid'),
    hello_perps: perps('hellotrade'),
    kuru_limit: ({ market = '', side, price, size = '' }) => ({
      view: 'kuru',
      args: { prefill: { market, side, price, size: proposedAmount(size, market.split('/')[0] ?? '') } },
    }),
  },
}
