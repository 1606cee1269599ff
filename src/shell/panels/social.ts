import type { RoomWiring } from '#shell/wiring/RoomWiring.ts'

export const wiring: RoomWiring = {
  goesWithWallet: async () => (await import('#social/goesWithWallet.ts')).goesWithWallet(),
  tabs: { messages: { load: () => import('#social/screens/Social.tsx').then((file) => file.Social) } },
  forgetAccount: async ({ id, evmAddress }) =>
    (await import('#social/store/useSocialStore.ts')).useSocialStore.getState().forgetAccount(id, evmAddress),
}
