import { useEffect, useMemo, useState } from 'react'

import { keyring } from '#keyring/client/keyring.ts'
import type { WalletAccount } from '#keyring/core/walletAccount.ts'
import type { Hex } from '#lib/encoding/hex.ts'
import { personaAddress } from '#social/personas/personaAddress.ts'
import { useSocialStore } from '#social/store/useSocialStore.ts'

import type { Writer } from './useSection.ts'

/** For the section's shell: its screens take the writer from `useSection`. */
export function useWriter({ id }: WalletAccount): Writer {
  const persona = useSocialStore((store) => store.personaOf(id))
  const [read, setRead] = useState<{ of: string; address: Hex }>()
  const of = `${id} ${persona}`
  useEffect(() => {
    let wanted = true
    personaAddress({ keyring, accountId: id, persona }).then(
      (address) => wanted && setRead({ of, address }),
      () => undefined,
    )
    return () => {
      wanted = false
    }
  }, [id, persona, of])
  const address = read?.of === of ? read.address : undefined
  return useMemo(() => ({ keyring, accountId: id, persona, address }), [id, persona, address])
}
