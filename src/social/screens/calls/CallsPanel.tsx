/*
 * Shows the calls in the operator's file as a feed with figures beside it, for one group or for
 * everyone. The list is narrowed in steps: to the group's feed topic, then, in a closed group, to
 * authors whom useInsiders found to be members, and last to calls that are neither retracted nor
 * by a blocked author. Record and Leaders get the list before that last step, the feed the one
 * after it. Once a call has been made, the file is fetched anew into the same cache entry, and the
 * steps run again on it.
 */
import { useQuery, useQueryClient } from '@tanstack/react-query'
import { useState } from 'react'

import { renderRichText } from '#app/i18n/renderRichText.tsx'
import { Button } from '#app/ui/Button.tsx'
import { Figures } from '#app/ui/Figures.tsx'
import { LinkButton } from '#app/ui/LinkButton.tsx'
import { LongList } from '#app/ui/LongList.tsx'
import { Notice } from '#app/ui/Notice.tsx'
import { Pane } from '#app/ui/Pane.tsx'
import { Row } from '#app/ui/Row.tsx'
import { Rows } from '#app/ui/Rows.tsx'
import { Section } from '#app/ui/Section.tsx'
import { Avatar } from '#app/ui/talk/Avatar.tsx'
import { FeedColumns } from '#app/ui/talk/FeedColumns.tsx'
import { GhostPosts } from '#app/ui/talk/GhostPosts.tsx'
import { PostCard } from '#app/ui/talk/PostCard.tsx'
import { brethelFeedTopic } from '#core/social/records/topics.ts'
import type { Hex } from '#lib/encoding/hex.ts'
import { shortAddress } from '#lib/format/address.ts'
import { callLeaders, callRecord, formatMultiple } from '#social/calls/callRecord.ts'
import { type TokenCall, fetchCalls } from '#social/calls/callsFile.ts'
import { timeAgo } from '#social/format/socialTexts.ts'
import { isMemberOf } from '#social/graph/members.ts'
import { LitName } from '#social/screens/identity/LitName.tsx'
import { useIsLive } from '#social/screens/useIsLive.ts'
import { useSocialStore } from '#social/store/useSocialStore.ts'

import { CallCard } from './CallCard.tsx'
import { MakeCallSheet } from './MakeCallSheet.tsx'
import { useCallsT } from './texts.ts'

const LEADERS = 5
const UNKNOWN = '–'

export function CallsPanel({
  brethel,
  canCall = true,
}: {
  brethel?: { readonly id: Hex; readonly name: string; readonly open: boolean } | undefined
  canCall?: boolean
}) {
  const t = useCallsT()
  const blocked = useSocialStore((store) => store.blocked)
  const queries = useQueryClient()
  const key = ['social-calls']
  const { data: file } = useQuery({ queryKey: key, queryFn: () => fetchCalls() })
  const isLive = useIsLive()
  const [isMaking, setMaking] = useState(false)
  // Uses the key of the query above, so the answer lands in its cache entry and the panel renders
  // again with it.
  const readAnew = () => void queries.fetchQuery({ queryKey: key, queryFn: () => fetchCalls(true) })

  const feed = brethel && brethelFeedTopic(brethel.id)
  // Without a group, feed is undefined and each call passes. Refs are compared as plain strings,
  // so both sides must spell the hex alike. A file that is absent or null gives an empty list here
  // and is told apart further down.
  const written = (file?.calls ?? []).filter(({ ref }) => feed === undefined || ref === feed)
  // Gets an id only for a closed group. Otherwise it is undefined, and then counts lets everyone
  // through without a lookup.
  const { counts, isLooking, isSilent, retry } = useInsiders(
    brethel?.open === false ? brethel.id : undefined,
    written,
  )
  const calls = written.filter(({ author }) => counts(author))
  // Retracted calls and those of blocked authors leave the feed only. They are still in calls, so
  // figures can stand beside an empty feed.
  const rows = calls.filter(({ retracted, author }) => !retracted && !blocked.includes(author))
  // The note that there are no calls waits for the file and for a membership lookup that worked,
  // so a list that couldn't be read isn't taken for an empty one.
  return (
    <FeedColumns
      beside={
        <>
          {canCall && isLive && (
            <div>
              <Button icon="plus" onClick={() => setMaking(true)}>
                {t('calls.make')}
              </Button>
            </div>
          )}
          {calls.length > 0 && (
            <Record
              calls={calls}
              title={brethel ? t('calls.recordOf', { name: brethel.name }) : t('calls.everyCall')}
            />
          )}
          {!brethel && <Leaders calls={calls} />}
          <p className="z-note">{t('calls.foot')}</p>
        </>
      }
    >
      {(file === undefined || isLooking) && <GhostPosts />}
      {file === null && (
        <Notice tone="bad">
          {renderRichText(t('calls.loadFailed'), {
            retry: (words) => <LinkButton onClick={readAnew}>{words}</LinkButton>,
          })}
        </Notice>
      )}
      {isSilent && (
        <Notice tone="bad" again={retry}>
          {t('calls.silent')}
        </Notice>
      )}
      {file && !isLooking && !isSilent && rows.length === 0 && <p className="z-note">{t('calls.none')}</p>}
      <LongList items={rows} className="z-posts">
        {(call) => <CallRow key={call.id} call={call} />}
      </LongList>
      {isMaking && (
        <MakeCallSheet
          brethel={brethel}
          onClose={() => setMaking(false)}
          onDone={() => {
            setMaking(false)
            readAnew()
          }}
        />
      )}
    </FeedColumns>
  )
}

/** Strangers may write in a closed group, but what they say doesn't count there. */
function useInsiders(closedGroup: Hex | undefined, calls: readonly TokenCall[]) {
  // One lookup for each author, not for each call: ten calls by three people make three. The list
  // is part of the query key too, so a new author starts a new lookup.
  const authors = [...new Set(calls.map(({ author }) => author))]
  const { data, isLoading, isError, refetch } = useQuery({
    queryKey: ['social-insiders', closedGroup, authors],
    queryFn: async () => {
      // The query isn't enabled without a closed group, but the check also narrows the type for
      // isMemberOf.
      if (!closedGroup) return authors
      // Promise.all keeps the order of authors, so the filter can match answers by index. One
      // lookup that fails makes the whole query fail, and the panel then shows its notice.
      const isIn = await Promise.all(authors.map((author) => isMemberOf(closedGroup, author)))
      return authors.filter((_, at) => isIn[at])
    },
    enabled: closedGroup !== undefined && authors.length > 0,
  })
  return {
    // In a closed group nobody counts until there is data. isLooking and isSilent tell that apart
    // from a group whose members made no calls.
    counts: (author: Hex) => closedGroup === undefined || data?.includes(author) === true,
    isLooking: isLoading,
    isSilent: isError,
    retry: () => void refetch(),
  }
}

function CallRow({ call }: { call: TokenCall }) {
  const { author, at, token, note } = call
  return (
    <PostCard
      avatar={<Avatar address={author} size={40} />}
      author={<LitName address={author} fallback={<span className="z-mono">{shortAddress(author)}</span>} />}
      byline={<>· {timeAgo(at)}</>}
      body={<CallCard token={token} note={note} row={call} />}
    />
  )
}

function Record({ calls, title }: { calls: readonly TokenCall[]; title: string }) {
  const t = useCallsT()
  const { calls: count, hitRate, median, best } = callRecord(calls)
  // Null becomes a dash, since a zero would read as a result. The hit rate is a share treated the
  // same way: 0.625 is shown as 63%.
  const multiple = (value: number | null) => (value === null ? UNKNOWN : formatMultiple(value))
  return (
    <Section title={title}>
      <Pane>
        <Figures
          figures={{
            [t('calls.rec.calls')]: count.toLocaleString('en-US'),
            [t('calls.rec.upNow')]: hitRate === null ? UNKNOWN : `${Math.round(hitRate * 100)}%`,
            [t('calls.rec.median')]: multiple(median),
            [t('calls.rec.best')]: multiple(best),
          }}
        />
      </Pane>
    </Section>
  )
}

function Leaders({ calls }: { calls: readonly TokenCall[] }) {
  const t = useCallsT()
  // The order is that of callLeaders, and the place shown is the index plus one. A leader whose
  // median is null keeps the row but shows no value.
  const leaders = callLeaders(calls).slice(0, LEADERS)
  if (leaders.length === 0) return null
  return (
    <Section title={t('calls.callers')}>
      <Rows>
        {leaders.map(({ author, record }, at) => (
          <Row
            key={author}
            mark={<span className="z-head">{at + 1}</span>}
            name={
              <LitName address={author} fallback={<span className="z-mono">{shortAddress(author)}</span>} />
            }
            note={t('calls.nCalls', { n: record.priced })}
            value={record.median !== null && formatMultiple(record.median)}
          />
        ))}
      </Rows>
    </Section>
  )
}
