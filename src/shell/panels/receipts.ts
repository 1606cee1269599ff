import { keyring } from '#keyring/client/keyring.ts'
import type { RoomWiring } from '#shell/wiring/RoomWiring.ts'

export const wiring: RoomWiring = {
  services: [
    {
      load: async () => {
        const { keepReceiptsSigned } = await import('#receipts/keepReceiptsSigned.ts')
        return ({ account }) => keepReceiptsSigned(account, keyring)
      },
    },
  ],
}
