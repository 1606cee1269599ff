import { useEffect, useLayoutEffect, useRef, useState } from 'react'

import { useBackStep } from '#app/navigation/useBackStep.ts'
import { Choices } from '#app/ui/Choices.tsx'
import type { InscribedPost } from '#social/inscription/InscribedPost.ts'
import { FEED_VIEWS, type FeedMode, type FeedView } from '#social/screens/slots.ts'
import { Thread } from '#social/screens/thread/Thread.tsx'
import { useOpened } from '#social/screens/useSection.ts'

import { FeedPosts } from './FeedPosts.tsx'
import { useFeedT } from './texts.ts'

export const ForYou = () => <Feed mode="foryou" />
export const Following = () => <Feed mode="following" />

/** The section's main list. A post's thread takes its place, and the list is as it was afterwards. */
function Feed({ mode }: { mode: FeedMode }) {
  const t = useFeedT()
  const views = useLiveViews(mode)
  const [view, setView] = useState<FeedView['id'] | 'posts'>('posts')
  const [opened, setOpened] = useOpened<InscribedPost>()
  const back = () => setOpened(undefined)
  useBackStep(opened !== undefined, back)
  useScrollOfList(opened !== undefined)
  const View = views.find(({ id }) => id === view)?.Screen
  return (
    <>
      {opened && (
        <Thread
          parent={opened}
          refId={opened.id}
          backLabel={t(mode === 'foryou' ? 'feed.backForYou' : 'feed.backFollowing')}
          onBack={back}
        />
      )}
      <div className="z-group" hidden={opened !== undefined}>
        {views.length > 0 && (
          <Choices
            label={t('feed.viewAria')}
            look="scroll"
            choices={(['posts', ...views.map(({ id }) => id)] as const).map((id) => ({
              id,
              text: t(`feed.view.${id}`),
            }))}
            chosen={view}
            onChoose={setView}
          />
        )}
        {View ? (
          <View onOpen={setOpened} />
        ) : (
          <FeedPosts mode={mode} covered={opened !== undefined} onOpen={setOpened} />
        )}
      </div>
    </>
  )
}

/** A thread begins at its top, and the list is where the person left it. */
function useScrollOfList(covered: boolean): void {
  const left = useRef<number>(undefined)
  useLayoutEffect(() => {
    if (covered) {
      left.current = window.scrollY
      window.scrollTo(0, 0)
    } else if (left.current !== undefined) window.scrollTo(0, left.current)
  }, [covered])
}

/** Those of "For you" that this build can use. While a network is silent they stay, and say so themselves. */
function useLiveViews(mode: FeedMode): readonly FeedView[] {
  const [live, setLive] = useState(() => FEED_VIEWS.filter(({ isLive }) => !isLive))
  useEffect(() => {
    let wanted = true
    const answers = FEED_VIEWS.map(async ({ isLive }) => isLive?.().catch(() => true) ?? true)
    void Promise.all(answers).then((lives) => wanted && setLive(FEED_VIEWS.filter((_, at) => lives[at])))
    return () => {
      wanted = false
    }
  }, [])
  return mode === 'foryou' ? live : []
}
