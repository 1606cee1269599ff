import { useQueries, useQueryClient } from '@tanstack/react-query'

import { useSettingsStore } from '#app/settings/settings.ts'
import { useWalletStore } from '#app/session/useWalletStore.ts'
import { PERSONA_SLOTS } from '#core/social/limits.ts'
import { keyring } from '#keyring/client/keyring.ts'

/** Whom the wallet's accounts can post as. Their keys move only the coin of their fees. */
export const usePersonaAddresses = (): string[] =>
  useAddresses('persona-addresses', PERSONA_SLOTS, (id, persona) => keyring.socialAddress(id, persona))

/** Where the wallet's accounts get messages. Their keys pay fees, and move nothing. */
export const useMailAddresses = (): string[] =>
  useAddresses(
    'mail-addresses',
    useSettingsStore(({ mail }) => mail.rotation + 1),
    (id, rotation) => keyring.mailAddress(id, rotation),
  )

function useAddresses(
  name: string,
  count: number,
  addressOf: (accountId: string, at: number) => Promise<string>,
): string[] {
  const accounts = useWalletStore((wallet) => wallet.accounts)
  useQueries({
    queries: accounts
      .filter(({ evmAddress }) => evmAddress !== '')
      .map(({ id }) => ({
        queryKey: [name, id, count],
        queryFn: () => Promise.all(Array.from({ length: count }, (_, at) => addressOf(id, at))),
        staleTime: Infinity,
        gcTime: Infinity,
        // The keys are on the device, and money leaves it without a connection, too.
        networkMode: 'always',
      })),
  })
  const read = useQueryClient().getQueriesData<string[]>({ queryKey: [name] })
  return read.flatMap(([, addresses = []]) => addresses)
}
