import type { RoomWiring } from '#shell/wiring/RoomWiring.ts'

export const wiring: RoomWiring = {
  panels: {
    pqsend: { load: () => import('#pq/screens/PqPanel.tsx').then((file) => file.PQAccountPanel) },
    nearkeys: { load: () => import('#pq/near/NearKeysPanel.tsx').then((file) => file.NearKeysPanel) },
    pqsolana: {
      load: () => import('#pq/solana/screens/PqSolanaSheet.tsx').then((file) => file.PqSolanaSheet),
    },
    pqbtc: { load: () => import('#pq/bitcoin/screens/PQBtcPanel.tsx').then((file) => file.PQBtcPanel) },
    pqtransfer: {
      load: () => import('#pq/transfer/screens/PQTransferPanel.tsx').then((file) => file.PQTransferPanel),
    },
    pqeth: { load: () => import('#pq/screens/PqPanel.tsx').then((file) => file.PQEthereumPanel) },
  },
}
