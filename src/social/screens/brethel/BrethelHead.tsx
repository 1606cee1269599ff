/*
 * Shows the head of a Brethel's page: name, facts, founder and heat, and for someone who isn't a
 * member the way in. Membership and member count come from the parent and may still be unknown,
 * while the heat is read here by the Brethel's id. Joining goes through the section's writer, and
 * `onChanged` then tells the parent, whose props decide what is shown next.
 */
import { useEffect, useState } from 'react'

import { agoText } from '#app/i18n/agoText.ts'
import { renderRichText } from '#app/i18n/renderRichText.tsx'
import { Button } from '#app/ui/Button.tsx'
import { copyText } from '#app/ui/copyText.ts'
import { LinkButton } from '#app/ui/LinkButton.tsx'
import { Row } from '#app/ui/Row.tsx'
import { Rows } from '#app/ui/Rows.tsx'
import { Tag } from '#app/ui/Tag.tsx'
import { Avatar } from '#app/ui/talk/Avatar.tsx'
import { toast } from '#app/ui/toast.ts'
import type { Hex } from '#lib/encoding/hex.ts'
import type { Brethel } from '#social/graph/brethels.ts'
import { type Membership, joinBrethel } from '#social/graph/members.ts'
import { brethelHeat } from '#social/market/readGlisks.ts'
import { LitName } from '#social/screens/identity/LitName.tsx'
import { useSection } from '#social/screens/useSection.ts'
import { useToldAction } from '#social/screens/useToldAction.ts'

import { useBrethelT } from './texts.ts'

/**
 * `createdAt` is in Unix seconds. A local clock that runs behind gives a negative age, which
 * counts as new too.
 */
const isNew = (createdAt: number) => Date.now() / 1000 - createdAt < 60

export function BrethelHead({
  brethel,
  membership,
  memberCount,
  onChanged,
}: {
  brethel: Brethel
  /**
   * While this is undefined, neither a badge nor a way in is shown, so a member doesn't briefly
   * see a join button.
   */
  membership: Membership | undefined
  /** Absent until it is known. */
  memberCount: number | undefined
  onChanged: () => void
}) {
  const t = useBrethelT()
  const { id, info, createdAt, founder } = brethel
  const heat = useHeat(id)
  // An unknown count takes the plural text with a dash, so it can't be mistaken for zero.
  const facts = [
    memberCount === 1 ? t('bhl.view.members.one') : t('bhl.view.members.other', { n: memberCount ?? '—' }),
    t(info.open ? 'bhl.view.open' : 'bhl.inviteOnly'),
    isNew(createdAt)
      ? t('bhl.view.foundedNow')
      : t('bhl.view.foundedAgo', { ago: agoText(createdAt * 1000) }),
  ]
  // The heat is divided by 1e18 and rounded for display: 2600000000000000000n reads as 3. At 0n,
  // which is also its value before the first read, the phrase is left out. The avatar gets the
  // first 42 characters of the id, the length of an address with its 0x.
  return (
    <>
      <Rows>
        <Row
          mark={<Avatar address={id.slice(0, 42)} size={52} />}
          name={
            <>
              <span dir="auto">{info.name}</span>{' '}
              {membership?.member && (
                <Tag>{t(membership.founder ? 'bhl.badge.founder' : 'bhl.badge.member')}</Tag>
              )}
            </>
          }
          note={facts.join(' · ')}
          wholeNote
        />
      </Rows>
      {info.about && <p dir="auto">{info.about}</p>}
      <p className="z-note">
        {renderRichText(t('bhl.view.founder'), { who: () => <LitName address={founder} /> })}
        {heat > 0n &&
          ` · ${t('bhl.view.heat', { amount: Math.round(Number(heat) / 1e18).toLocaleString('en-US') })}`}
      </p>
      {membership && !membership.member && (
        <WayIn brethel={brethel} membership={membership} onChanged={onChanged} />
      )}
    </>
  )
}

/** For whoever isn't a member yet: the button, or what is missing. */
function WayIn({
  brethel: { id, info },
  membership: { joined, invited },
  onChanged,
}: {
  brethel: Brethel
  membership: Membership
  onChanged: () => void
}) {
  const t = useBrethelT()
  const { writer } = useSection()
  const { run, busy, blocked } = useToldAction({
    onDone: () => {
      toast(t('bhl.joined'))
      onChanged()
    },
  })
  const { address } = writer
  // `joined` without being a member means that the person has asked and is waiting, so the button
  // gives way to a note. Otherwise an open group or an invite brings the button. In a closed group
  // without an invite, the person can copy their own address to pass on, provided the writer has
  // one.
  return (
    <>
      {!joined && (info.open || invited) && (
        <div>
          <Button
            busy={busy}
            disabled={blocked && !busy}
            onClick={() => run((onProgress) => joinBrethel(writer, id, { onProgress }))}
          >
            {t(invited ? 'bhl.acceptInvite' : 'bhl.join')}
          </Button>
        </div>
      )}
      {joined && <p className="z-note">{t('bhl.asked')}</p>}
      {!info.open && !invited && address && (
        <p className="z-note">
          {renderRichText(t('bhl.needsInvite'), {
            addr: (words) => (
              <LinkButton onClick={() => void copyText(address, t('bhl.personaAddress'))}>{words}</LinkButton>
            ),
          })}
        </p>
      )}
    </>
  )
}

function useHeat(id: Hex): bigint {
  const [heat, setHeat] = useState(0n)
  useEffect(() => {
    // The cleanup clears this on unmount or when the id changes, so a slow answer about the former
    // Brethel can't overwrite the newer one. A failed read leaves the figure as it was.
    let wanted = true
    brethelHeat(id).then(
      (read) => wanted && setHeat(read),
      () => undefined,
    )
    return () => {
      wanted = false
    }
  }, [id])
  return heat
}
