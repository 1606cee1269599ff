import { useQuery, useQueryClient } from '@tanstack/react-query'

import { useSettingsStore } from '#app/settings/settings.ts'
import { PERSONA_SLOTS } from '#core/social/limits.ts'
import { keyring } from '#keyring/client/keyring.ts'
import type { WalletAccount } from '#keyring/core/walletAccount.ts'

type Owner = Pick<WalletAccount, 'id' | 'evmAddress'>

/** Whom the account can post as, and what has been read for the wallet's others. Their keys move only the coin of their fees. */
export const usePersonaAddresses = (account: Owner): string[] =>
  useAddresses('persona-addresses', account, PERSONA_SLOTS, (id, persona) =>
    keyring.socialAddress(id, persona),
  )

/** The same for messages. Their keys pay fees, and move nothing. */
export const useMailAddresses = (account: Owner): string[] =>
  useAddresses(
    'mail-addresses',
    account,
    useSettingsStore(({ mail }) => mail.rotation + 1),
    (id, rotation) => keyring.mailAddress(id, rotation),
  )

function useAddresses(
  name: string,
  { id, evmAddress }: Owner,
  count: number,
  addressOf: (id: string, at: number) => Promise<string>,
): string[] {
  useQuery({
    queryKey: [name, id, count],
    queryFn: () => Promise.all(Array.from({ length: count }, (_, at) => addressOf(id, at))),
    enabled: evmAddress !== '',
    staleTime: Infinity,
    gcTime: Infinity,
  })
  const read = useQueryClient().getQueriesData<string[]>({ queryKey: [name] })
  return read.flatMap(([, addresses = []]) => addresses)
}
