import type { RoomWiring } from '#shell/wiring/RoomWiring.ts'

export const wiring: RoomWiring = {
  services: [
    {
      load: () =>
        import('#security/smartAccount/migration/startPasskeyMigration.ts').then(
          (file) => file.startPasskeyMigration,
        ),
    },
  ],
}
