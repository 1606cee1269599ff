import { useState } from 'react'

import { attempt } from '#lib/attempt.ts'
import { isRecord } from '#lib/isRecord.ts'
import { readLocalList, writeLocalList } from '#lib/localList.ts'

/** There may be money in them, and no other list names them: so this device keeps those that somebody has pasted. */
export function usePastedVaults<Vault extends object>(
  key: string,
  addressField: keyof Vault & string,
  builtIn: readonly Vault[],
): readonly [vaults: readonly Vault[], add: (vault: Vault) => void] {
  const [vaults, setVaults] = useState(() => pastedVaults(key, addressField, builtIn))
  const add = (vault: Vault) => {
    const added = [...vaults, vault]
    const isAdded = (one: Vault) => added.some((known) => known[addressField] === one[addressField])
    // Another tab may have kept more since.
    const next = [...pastedVaults(key, addressField, builtIn).filter((one) => !isAdded(one)), ...added]
    setVaults(next)
    // A browser that refuses to store still has it until the panel closes.
    attempt(() => writeLocalList(key, next))
  }
  return [vaults, add]
}

export const pastedVaults = <Vault extends object>(
  key: string,
  addressField: keyof Vault & string,
  builtIn: readonly Vault[],
): readonly Vault[] =>
  readLocalList(key).filter(
    (vault): vault is Vault =>
      isRecord(vault) &&
      typeof vault[addressField] === 'string' &&
      !builtIn.some((one) => one[addressField] === vault[addressField]),
  )
