import { WALLET_AGENT_ID } from '#config/deployment/agentIdentity.ts'
import { keyring } from '#keyring/client/keyring.ts'
import type { RoomWiring } from '#shell/wiring/RoomWiring.ts'

export const wiring: RoomWiring = {
  panels: {
    receipts: { load: () => import('#receipts/panel/ReceiptsPanel.tsx').then((file) => file.ReceiptsPanel) },
  },
  services: [
    {
      load: async () => {
        const { keepReceiptsSigned } = await import('#receipts/keepReceiptsSigned.ts')
        return ({ account }) => keepReceiptsSigned(account, keyring)
      },
    },
    {
      when: ({ agent }) => agent.anchorReceipts && WALLET_AGENT_ID > 0n,
      load: async () => {
        const { keepReceiptsAnchored } = await import('#receipts/anchor/anchorPendingReceipts.ts')
        return ({ account }) => keepReceiptsAnchored({ account, keyring })
      },
    },
  ],
}
