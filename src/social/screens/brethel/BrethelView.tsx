/*
 * Renders the page of one group from a single useBrethel read that is handed down as props.
 * BrethelView chooses between loading, silent, not found and loaded. Once there is a record, it
 * passes the state with that record narrowed to Views, which keeps the open tab and renders the
 * content for that tab alone. Parts that change the membership call back up to reload, so the
 * head, the menu and the tabs refresh from the same queries.
 */
import { useState } from 'react'

import { Button } from '#app/ui/Button.tsx'
import { GhostRows } from '#app/ui/GhostRows.tsx'
import { Notice } from '#app/ui/Notice.tsx'
import { Tabs } from '#app/ui/Tabs.tsx'
import { KIND_BRETHEL_POST } from '#core/social/records/kinds.ts'
import { brethelFeedTopic } from '#core/social/records/topics.ts'
import type { Hex } from '#lib/encoding/hex.ts'
import type { Brethel } from '#social/graph/brethels.ts'
import { isMemberOf } from '#social/graph/members.ts'
import { BRETHEL_VIEWS } from '#social/screens/slots.ts'
import { Thread } from '#social/screens/thread/Thread.tsx'

import { BrethelHead } from './BrethelHead.tsx'
import { BrethelMenu } from './BrethelMenu.tsx'
import { BrethelMembersTab } from './BrethelMembersTab.tsx'
import { useBrethelT } from './texts.ts'
import { type BrethelState, useBrethel } from './useBrethel.ts'

const TABS = ['feed', 'calls', 'members', 'pnl'] as const

export function BrethelView({ id, onBack }: { id: Hex; onBack: () => void }) {
  const t = useBrethelT()
  const { reload, ...state } = useBrethel(id)
  // Undefined means not read yet, null that the id names no group. The two are compared strictly
  // below, since a plain falsy test would show the not-found note while the page still loads.
  const { brethel, membership, members, isSilent } = state
  return (
    <div className="z-group">
      <div className="z-section">
        <Button intent="plain" icon="back" className="z-beside__back" onClick={onBack}>
          {t('bhl.back')}
        </Button>
        {brethel && <BrethelMenu brethel={brethel} membership={membership} onChanged={reload} />}
      </div>
      {isSilent && (
        <Notice tone="bad" again={reload}>
          {t('bhl.silent')}
        </Notice>
      )}
      {brethel === undefined && !isSilent && <GhostRows />}
      {brethel === null && <p className="z-note">{t('bhl.notOne')}</p>}
      {brethel && (
        <>
          <BrethelHead
            brethel={brethel}
            membership={membership}
            memberCount={members?.length}
            onChanged={reload}
          />
          <Views state={{ ...state, brethel }} onChanged={reload} />
        </>
      )}
    </div>
  )
}

function Views({ state, onChanged }: { state: BrethelState & { brethel: Brethel }; onChanged: () => void }) {
  const t = useBrethelT()
  const { brethel, membership, members } = state
  const [open, setOpen] = useState<(typeof TABS)[number]>('feed')
  // False until the membership is known, so the right to act as a member appears only when that
  // query settles.
  const isMember = membership?.member === true
  // The calls and pnl tabs have no branch of their own here: their screens are looked up by id
  // among the slots. If nothing is registered under the open id, More is undefined and that part
  // stays empty.
  const More = BRETHEL_VIEWS.find(({ id }) => id === open)?.Screen
  return (
    <Tabs
      label={t('bhl.sectionsAria')}
      tabs={TABS.map((id) => ({ id, text: t(`bhl.tab.${id}`) }))}
      open={open}
      onOpen={setOpen}
    >
      {open === 'feed' && <Feed {...state} />}
      {More && <More brethel={brethel} isMember={isMember} />}
      {open === 'members' && (
        <BrethelMembersTab
          brethel={brethel}
          members={members}
          isFounder={membership?.founder === true}
          onChanged={onChanged}
        />
      )}
    </Tabs>
  )
}

/**
 * While the membership is unknown the note is empty, so a member isn't told that only members can
 * write just because the query hasn't settled.
 */
function Feed({ brethel, membership, members }: BrethelState & { brethel: Brethel }) {
  const t = useBrethelT()
  const { id, info } = brethel
  return (
    <Thread
      refId={brethelFeedTopic(id)}
      canPost={membership?.member === true}
      postKind={KIND_BRETHEL_POST}
      // In a closed group strangers may write under its topic, but nobody sees them.
      {...(!info.open && {
        // The loaded list answers first. An author who isn't in it, or a list that hasn't come
        // yet, falls through to isMemberOf, so a late list alone doesn't hide a member's post.
        counts: async (author) => members?.includes(author) === true || isMemberOf(id, author),
      })}
      cannotPostNote={membership ? t('bhl.onlyMembers') : ''}
      emptyNote={t('bhl.empty')}
      composeHint={t('bhl.composeHint', { name: info.name })}
    />
  )
}
