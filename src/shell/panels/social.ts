import type { RoomWiring } from '#shell/wiring/RoomWiring.ts'

export const wiring: RoomWiring = {
  forgetAccount: async ({ id, evmAddress }) =>
    (await import('#social/store/useSocialStore.ts')).useSocialStore.getState().forgetAccount(id, evmAddress),
}
