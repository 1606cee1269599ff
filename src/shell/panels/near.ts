import type { RoomWiring } from '#shell/wiring/RoomWiring.ts'

export const wiring: RoomWiring = {
  panels: {
    intents: {
      load: () => import('#near/intents/NearIntentsPanel.tsx').then((file) => file.NearIntentsPanel),
    },
  },
  tools: {
    intents_swap: ({ from, from_chain: fromChain, to, to_chain: toChain, amount }) => ({
      view: 'intents',
      args: { initial: { from, fromChain, to, toChain, amount } },
    }),
  },
}
