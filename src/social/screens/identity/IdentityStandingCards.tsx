import { useEffect, useState } from 'react'

import { Button } from '#app/ui/Button.tsx'
import { Ghost } from '#app/ui/Ghost.tsx'
import { Pane } from '#app/ui/Pane.tsx'
import { Section } from '#app/ui/Section.tsx'
import type { Profile } from '#core/social/records/payloads.ts'
import type { Hex } from '#lib/encoding/hex.ts'
import { loadProfile } from '#social/graph/profiles.ts'
import { loadStanding } from '#social/standing/loadStanding.ts'
import { noteStanding } from '#social/standing/noteStanding.ts'
import type { Standing } from '#social/standing/standing.ts'

import { LitMark } from './LitName.tsx'
import { ProfileSheet } from './ProfileSheet.tsx'
import { StandingCard } from './StandingCard.tsx'
import { useIdentityT } from './texts.ts'

/** The persona's name and rank. Give it the address as its `key`. */
export function IdentityStandingCards({ address }: { address: Hex }) {
  const t = useIdentityT()
  /** Null without a profile, and when it can't be read. */
  const [profile, setProfile] = useState<Profile | null>()
  const [standing, setStanding] = useState<Standing>()
  const [writing, setWriting] = useState(false)
  const [saves, setSaves] = useState(0)
  useEffect(() => {
    let wanted = true
    const force = saves > 0
    loadProfile(address, force).then(
      (read) => wanted && setProfile((now) => read ?? (force ? now : null)),
      () => wanted && setProfile((now) => now ?? null),
    )
    loadStanding(address, force).then(
      (read) => {
        if (!wanted) return
        setStanding(read)
        noteStanding(address, read)
      },
      () => undefined,
    )
    return () => {
      wanted = false
    }
  }, [address, saves])
  return (
    <>
      <Section title={t('prof.identity')}>
        <Pane>
          {profile === undefined ? (
            <Ghost width={10} />
          ) : profile ? (
            <>
              <p className="z-head">
                <bdi dir="auto">{profile.name}</bdi> <LitMark />
              </p>
              {profile.bio && <p dir="auto">{profile.bio}</p>}
            </>
          ) : (
            <>
              <p className="z-head">{t('prof.anon')}</p>
              <p className="z-note">{t('prof.anonBody')}</p>
            </>
          )}
          {profile !== undefined && (
            <Button intent={profile ? 'ghost' : 'primary'} onClick={() => setWriting(true)}>
              {t(profile ? 'prof.changeProfile' : 'prof.sheet.carry')}
            </Button>
          )}
        </Pane>
      </Section>
      <StandingCard standing={standing} />
      {writing && (
        <ProfileSheet
          profile={profile ?? undefined}
          onClose={() => setWriting(false)}
          onSaved={(saved) => {
            setWriting(false)
            setProfile(saved)
            setSaves(saves + 1)
          }}
        />
      )}
    </>
  )
}
