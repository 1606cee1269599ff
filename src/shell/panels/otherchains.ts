import type { RoomWiring } from '#shell/wiring/RoomWiring.ts'

export const wiring: RoomWiring = {
  panels: {
    solyield: {
      on: 'solana',
      load: () =>
        import('#defi/solanaYield/screens/SolanaYieldPanel.tsx').then((file) => file.SolanaYieldPanel),
    },
    algorand: {
      on: 'algorand',
      width: 'two',
      load: () => import('#otherchains/algorand/AlgorandPanel.tsx').then((file) => file.AlgorandPanel),
    },
    quantus: {
      on: 'quantus',
      width: 'two',
      load: () => import('#otherchains/quantus/QuantusPanel.tsx').then((file) => file.QuantusPanel),
    },
    starknet: {
      on: 'starknet',
      width: 'two',
      load: () => import('#otherchains/starknet/StarknetPanel.tsx').then((file) => file.StarknetPanel),
    },
    holding: { load: () => import('#otherchains/detail/HoldingPanel.tsx').then((file) => file.HoldingPanel) },
  },
}
