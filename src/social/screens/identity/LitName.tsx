import { useEffect, useState, type ReactNode } from 'react'

import type { Profile } from '#core/social/records/payloads.ts'
import type { Hex } from '#lib/encoding/hex.ts'
import { shortId } from '#social/format/socialTexts.ts'
import { loadProfile } from '#social/graph/profiles.ts'

import { useIdentityT } from './texts.ts'

/** The name that an address has given itself, with the mark of a lit persona, else a short form of the address. */
export function LitName({ address, fallback }: { address: Hex; fallback?: ReactNode }) {
  const profile = useProfile(address)
  if (!profile) return fallback ?? <span className="z-mono">{shortId(address)}</span>
  return (
    <span title={address}>
      <span dir="auto">{profile.name}</span> <LitMark />
    </span>
  )
}

/** Stands after the name of a persona that has a profile. */
export function LitMark() {
  const t = useIdentityT()
  return (
    <span className="z-lit" role="img" aria-label={t('prof.litAria')}>
      ✦
    </span>
  )
}

function useProfile(address: Hex): Profile | undefined {
  const [read, setRead] = useState<{ address: Hex; profile: Profile | undefined }>()
  useEffect(() => {
    let wanted = true
    loadProfile(address).then(
      (profile) => wanted && setRead({ address, profile }),
      () => undefined,
    )
    return () => {
      wanted = false
    }
  }, [address])
  return read?.address === address ? read.profile : undefined
}
