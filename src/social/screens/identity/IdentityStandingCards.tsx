import { useEffect, useState } from 'react'

import { Button } from '#app/ui/Button.tsx'
import { Ghost } from '#app/ui/Ghost.tsx'
import { Notice } from '#app/ui/Notice.tsx'
import { Pane } from '#app/ui/Pane.tsx'
import { Section } from '#app/ui/Section.tsx'
import type { Profile } from '#core/social/records/payloads.ts'
import type { Hex } from '#lib/encoding/hex.ts'
import { loadProfile } from '#social/graph/profiles.ts'
import { useIsLive } from '#social/screens/useIsLive.ts'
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
  const isLive = useIsLive()
  /** Null without one. */
  const [profile, setProfile] = useState<Profile | null>()
  const [standing, setStanding] = useState<Standing>()
  const [writing, setWriting] = useState(false)
  const [isSilent, setSilent] = useState(false)
  const [reads, setReads] = useState(0)
  const readAgain = () => {
    setSilent(false)
    setReads(reads + 1)
  }
  useEffect(() => {
    let wanted = true
    const force = reads > 0
    const fail = () => wanted && setSilent(true)
    loadProfile(address, force).then(
      // A node that is behind misses what was written just now.
      (read) => wanted && setProfile((now) => read ?? now ?? null),
      fail,
    )
    loadStanding(address, force).then((read) => {
      if (!wanted) return
      setStanding(read)
      noteStanding(address, read)
    }, fail)
    return () => {
      wanted = false
    }
  }, [address, reads])
  return (
    <>
      {isSilent && (
        <Notice tone="bad" again={readAgain}>
          {t('prof.silent')}
        </Notice>
      )}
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
          {profile !== undefined && isLive && (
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
            readAgain()
          }}
        />
      )}
    </>
  )
}
