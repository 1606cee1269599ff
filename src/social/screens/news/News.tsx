/*
 * Shows the news as a list by day, or the discussion of one story in its place. `useNews` keeps
 * the file fresh; its stories are narrowed by outlet and search, cut to the first `most`, and only
 * then grouped by day and given their reply counts. A press on a story opens its thread at once if
 * the store already has the person down as an adult, and otherwise goes by way of `AdultSheet`.
 * All state of the screen lives in `News`, so search, outlet and length of the list are still
 * there after coming back from a thread.
 */
import { useEffect, useState } from 'react'

import { ageText } from '#app/i18n/ageText.ts'
import { renderRichText } from '#app/i18n/renderRichText.tsx'
import { useBackStep } from '#app/navigation/useBackStep.ts'
import { BigButton } from '#app/ui/BigButton.tsx'
import { BottomSheet } from '#app/ui/BottomSheet.tsx'
import { Button } from '#app/ui/Button.tsx'
import { Choices } from '#app/ui/Choices.tsx'
import { FeedColumns } from '#app/ui/talk/FeedColumns.tsx'
import { GhostPosts } from '#app/ui/talk/GhostPosts.tsx'
import { IconButton } from '#app/ui/IconButton.tsx'
import { LinkButton } from '#app/ui/LinkButton.tsx'
import { Notice } from '#app/ui/Notice.tsx'
import { SearchField } from '#app/ui/SearchField.tsx'
import { Section } from '#app/ui/Section.tsx'
import { NEWS_OUTLETS } from '#config/deployment/feeds.ts'
import { newsTopic } from '#core/social/records/topics.ts'
import { groupBy } from '#lib/groupBy.ts'
import { poll } from '#lib/poll.ts'
import { fetchNews } from '#social/news/fetchNews.ts'
import { type NewsStory, searchNews } from '#social/news/newsFile.ts'
import { Thread } from '#social/screens/thread/Thread.tsx'
import { useIsLive } from '#social/screens/useIsLive.ts'
import { useOpened } from '#social/screens/useSection.ts'
import type { HostedFeed } from '#social/store/createHostedFeed.ts'
import { useSocialStore } from '#social/store/useSocialStore.ts'

import { newsDayLabel } from './newsDayLabel.ts'
import { StoryRow } from './StoryRow.tsx'
import { useNewsT } from './texts.ts'
import { useReplyCounts } from './useReplyCounts.ts'

const SHOW_STEP = 40
/**
 * Three minutes.
 */
const REFRESH_MS = 180_000

/** Headlines of a few outlets, each with a discussion of its own, which is for adults. */
export function News() {
  const t = useNewsT()
  const { news, reload } = useNews()
  const isLive = useIsLive()
  const [query, setQuery] = useState('')
  const [outlet, setOutlet] = useState<string>()
  const [most, setMost] = useState(SHOW_STEP)
  const [opened, setOpened] = useOpened<NewsStory>()
  const [asking, setAsking] = useState<NewsStory>()
  const stories = news?.file?.items ?? []
  // The whole result is kept beside the cut one, since its length decides whether there is more to
  // show.
  const found = searchNews(stories, outlet, query)
  const shown = found.slice(0, most)
  // With a thread open the list is empty and no new counts are asked for. The hook itself must run
  // either way, as hooks can't be skipped between renders.
  const { counts, forget } = useReplyCounts(opened ? [] : shown.map(({ url }) => url))
  const back = () => {
    // Replies may have been written in the thread. Forgetting the link first lets the list, when
    // it returns in the next render, count this story anew.
    if (opened) forget(opened.url)
    setOpened(undefined)
  }
  // Like the other hooks, this stands above the early return for an opened story, so that their
  // order stays the same.
  useBackStep(opened !== undefined, back)

  if (opened) {
    return (
      <Thread
        refId={newsTopic(opened.url)}
        backLabel={t('news.back')}
        onBack={back}
        header={<StoryRow lead story={opened} />}
      />
    )
  }
  // The store is asked at the moment of the press, so a confirmation given meanwhile counts
  // without this screen listening for it.
  const discuss = (story: NewsStory) =>
    useSocialStore.getState().adult ? setOpened(story) : setAsking(story)
  // Taken from all stories and not from those found, or else choosing one outlet would remove the
  // others from the choice. An outlet without a story in the present file isn't offered.
  const outlets = NEWS_OUTLETS.filter(({ id }) => stories.some(({ source }) => source === id))
  const age = news?.file ? ageOf(news.file.updatedAt) : ''
  return (
    <FeedColumns
      beside={
        <>
          <SearchField
            purpose="text"
            label={t('news.search')}
            value={query}
            onChange={(text) => {
              setQuery(text)
              // Another search begins with 40 again. Otherwise somebody who had pressed for more
              // three times would get up to 160 rows for each new word.
              setMost(SHOW_STEP)
            }}
          />
          {outlets.length > 0 && (
            <Choices
              label={t('news.outlets')}
              look="scroll"
              choices={[
                { id: '', text: t('news.all') },
                ...outlets.map(({ id, name }) => ({ id, text: name })),
              ]}
              chosen={outlet ?? ''}
              onChoose={(id) => {
                // The choice for all outlets has an empty id, which becomes undefined here and so
                // filters nothing.
                setOutlet(id || undefined)
                setMost(SHOW_STEP)
              }}
            />
          )}
        </>
      }
    >
      {!news && <GhostPosts />}
      {news?.state === 'unavailable' && (
        <Notice tone="bad">
          {renderRichText(t('news.unavailable'), {
            retry: (words) => <LinkButton onClick={() => reload(true)}>{words}</LinkButton>,
          })}
        </Notice>
      )}
      {news?.state === 'stale' && <Notice tone="wait">{t('news.stale', { ago: age })}</Notice>}
      {news?.file && shown.length === 0 && (
        <p className="z-note">{t(query.trim() || outlet ? 'news.noMatch' : 'news.noneToday')}</p>
      )}
      {[...groupBy(shown, ({ at }) => newsDayLabel(at))].map(([day, ofDay], at) => (
        <Section
          key={day}
          title={day}
          aside={
            at === 0 && <IconButton icon="refresh" label={t('news.refresh')} onClick={() => reload(true)} />
          }
        >
          <div className="z-posts">
            {ofDay.map((story) => (
              <StoryRow
                key={story.url}
                story={story}
                replies={counts[story.url]}
                onDiscuss={isLive === false ? undefined : () => discuss(story)}
              />
            ))}
          </div>
        </Section>
      ))}
      {found.length > most && (
        <Button intent="ghost" onClick={() => setMost(most + SHOW_STEP)}>
          {t('news.more')}
        </Button>
      )}
      {news?.file && <p className="z-note">{t('news.foot', { ago: age })}</p>}
      {asking && (
        <AdultSheet
          onClose={() => setAsking(undefined)}
          onConfirm={() => {
            useSocialStore.getState().confirmAdult()
            setAsking(undefined)
            // `asking` is still the story of this render, although it was just cleared: the setter
            // only takes effect with the next one.
            setOpened(asking)
          }}
        />
      )}
    </FeedColumns>
  )
}

/**
 * The file counts in seconds and the clock in milliseconds: a file written 90 seconds ago has an
 * age of about 90,000.
 */
const ageOf = (unixSeconds: number) => ageText(Date.now() - unixSeconds * 1000)

function AdultSheet({ onClose, onConfirm }: { onClose: () => void; onConfirm: () => void }) {
  const t = useNewsT()
  return (
    <BottomSheet title={t('news.adult.title')} onClose={onClose}>
      <p className="z-text">{t('news.adult.body')}</p>
      <BigButton onClick={onConfirm}>{t('news.adult.confirm')}</BigButton>
      <BigButton variant="plain" onClick={onClose}>
        {t('news.adult.back')}
      </BigButton>
    </BottomSheet>
  )
}

/** Read now and again while the screen is open. Nothing until the first answer. */
function useNews() {
  // Undefined means no answer yet and shows the ghosts. A failed read is an answer too, with the
  // state "unavailable".
  const [news, setNews] = useState<HostedFeed<NewsStory>>()
  const reload = async (force = false) => setNews(await fetchNews(force))
  // What `poll` returns becomes the cleanup of the effect, so the reading ends with the screen. It
  // also rests while the page is hidden.
  useEffect(
    () =>
      poll(async () => setNews(await fetchNews()), { everyMs: REFRESH_MS, paused: () => document.hidden }),
    [],
  )
  return { news, reload: (force?: boolean) => void reload(force) }
}
