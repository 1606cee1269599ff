import { useInfiniteQuery } from '@tanstack/react-query'
import { useState } from 'react'

import { useCommonT } from '#app/i18n/common.ts'
import { humanizeError } from '#app/i18n/humanizeError.ts'
import { Button } from '#app/ui/Button.tsx'
import { LinkButton } from '#app/ui/LinkButton.tsx'
import { Notice } from '#app/ui/Notice.tsx'
import { Pane } from '#app/ui/Pane.tsx'
import { Section } from '#app/ui/Section.tsx'
import { useRun } from '#app/ui/useRun.ts'
import type { Hex } from '#lib/encoding/hex.ts'
import { timeline } from '#social/lens/client/lensPosts.ts'
import { signedInAs, useLensParties } from '#social/lens/client/lensSession.ts'
import { ensureSignedIn, type LensLink, useLensLink } from '#social/lens/lensLinks.ts'
import type { FeedMode } from '#social/screens/slots.ts'
import { useSection } from '#social/screens/useSection.ts'
import { useSocialStore } from '#social/store/useSocialStore.ts'

import { LensPostRow } from './LensPostRow.tsx'
import { useLensT } from './texts.ts'

/** Under the posts of those whom the person follows here: what their account on Lens shows. */
export function LensTimeline({ mode }: { mode: FeedMode }) {
  const t = useLensT()
  const { writer, onOpenPersona } = useSection()
  const { address } = writer
  const link = useLensLink(address)
  if (mode !== 'following' || !address) return null
  return (
    <Section title={t('lens.feed.title')}>
      {link ? (
        <Posts key={`${address} ${link.account}`} persona={address} link={link} />
      ) : (
        <Pane>
          <p className="z-note">{t('lens.feed.unlinked')}</p>
          <div>
            <Button intent="ghost" onClick={onOpenPersona}>
              {t('lens.feed.linkCta')}
            </Button>
          </div>
        </Pane>
      )}
    </Section>
  )
}

function Posts({ persona, link }: { persona: Hex; link: LensLink }) {
  const t = useLensT()
  const common = useCommonT()
  const { writer } = useSection()
  const { account, handle } = link
  const isOpen = signedInAs(
    persona,
    account,
    useLensParties(({ open }) => open),
  )
  const blocked = useSocialStore((store) => store.blocked)
  const [hidden, setHidden] = useState<readonly string[]>([])
  const [refusal, setRefusal] = useState<string>()
  const { busy, run } = useRun({ onError: (error) => setRefusal(humanizeError(error)) })
  const { data, error, isFetching, hasNextPage, fetchNextPage, refetch } = useInfiniteQuery({
    queryKey: ['lens-timeline', persona, account],
    queryFn: ({ pageParam }) => timeline(account, pageParam),
    initialPageParam: undefined as string | undefined,
    getNextPageParam: ({ next }) => next ?? undefined,
    enabled: isOpen,
    retry: false,
  })
  const posts = new Map(data?.pages.flatMap(({ items }) => items.map((item) => [item.key, item] as const)))
  const shown = [...posts.values()].filter(
    ({ id, author }) => !hidden.includes(id) && !blocked.includes(author.toLowerCase()),
  )
  const signIn = () => {
    setRefusal(undefined)
    void run(() => ensureSignedIn({ ...writer, address: persona }, link))
  }
  const problem = refusal ?? (error && humanizeError(error))
  return (
    <div className="z-posts">
      <p className="z-note">{handle === null ? t('lens.feed.fromYours') : t('lens.feed.from', { handle })}</p>
      {problem && (
        <Notice tone="bad">
          {problem}{' '}
          <LinkButton onClick={isOpen ? () => void refetch() : signIn}>{common('act.tryAgain')}</LinkButton>
        </Notice>
      )}
      {!isOpen && !problem && (
        <div>
          <Button busy={busy} onClick={signIn}>
            {t('lens.feed.signIn')}
          </Button>
        </div>
      )}
      {isOpen &&
        shown.map((item) => (
          <LensPostRow key={item.key} item={item} onHide={() => setHidden([...hidden, item.id])} />
        ))}
      {isFetching && (
        <p className="z-note" role="status">
          {t('lens.feed.reading')}
        </p>
      )}
      {isOpen && data && !isFetching && shown.length === 0 && (
        <p className="z-note">{t('lens.feed.empty')}</p>
      )}
      {isOpen && hasNextPage && !isFetching && (
        <Button intent="ghost" onClick={() => void fetchNextPage()}>
          {t('lens.feed.older')}
        </Button>
      )}
    </div>
  )
}
