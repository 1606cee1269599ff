import type { RoomWiring } from '#shell/wiring/RoomWiring.ts'

export const wiring: RoomWiring = {
  panels: {
    pqsend: { load: () => import('#pq/screens/PqPanel.tsx').then((file) => file.PQAccountPanel) },
    pqsolana: {
      load: () => import('#pq/solana/screens/PqSolanaSheet.tsx').then((file) => file.PqSolanaSheet),
    },
    pqeth: { load: () => import('#pq/screens/PqPanel.tsx').then((file) => file.PQEthereumPanel) },
  },
}
