import { useEffect, useState } from 'react'

import { useKovra } from '#passwords/screens/KovraContext.ts'

import { shortId } from './names.ts'

/** What to call those to whom vaults belong: as the host knows them, else by the vault's id. */
export function useWho(vaults: readonly string[]): (vault: string) => string {
  const { personOf } = useKovra().platform
  const [names, setNames] = useState<Readonly<Record<string, string>>>({})
  const wanted = [...new Set(vaults)].join(' ')
  useEffect(() => {
    let isWanted = true
    for (const vault of wanted.split(' ').filter(Boolean))
      personOf?.(vault).then(
        (name) => name && isWanted && setNames((now) => ({ ...now, [vault]: name })),
        () => undefined,
      )
    return () => void (isWanted = false)
  }, [personOf, wanted])
  return (vault) => names[vault] ?? shortId(vault)
}
