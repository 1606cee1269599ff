/*
 * Draws one story as a post card, with its outlet as the author and the headline as a link to the
 * article. The list passes `onDiscuss` and a reply count; above a thread both are missing, so the
 * bubble is left out.
 */
import { Avatar } from '#app/ui/talk/Avatar.tsx'
import { Headline } from '#app/ui/talk/Headline.tsx'
import { PostAction } from '#app/ui/talk/PostAction.tsx'
import { PostCard } from '#app/ui/talk/PostCard.tsx'
import { NEWS_OUTLETS } from '#config/deployment/feeds.ts'
import { timeAgo } from '#social/format/socialTexts.ts'
import type { NewsStory } from '#social/news/newsFile.ts'

import { useNewsT } from './texts.ts'

export function StoryRow({
  story: { source, url, at, title },
  replies = 0,
  onDiscuss,
  lead = false,
}: {
  story: NewsStory
  /**
   * Undefined until counted, which looks the same as none: the button then carries no number.
   */
  replies?: number | undefined
  onDiscuss?: (() => void) | undefined
  /** Above its discussion. */
  lead?: boolean
}) {
  const t = useNewsT()
  // An outlet missing from the configuration appears under its bare id.
  const outlet = NEWS_OUTLETS.find(({ id }) => id === source)?.name ?? source
  const host = new URL(url).hostname.replace(/^www\./, '')
  return (
    <PostCard
      lead={lead}
      avatar={<Avatar address={source} name={outlet} size={32} />}
      author={outlet}
      byline={<>· {timeAgo(at)}</>}
      body={<Headline href={url}>{title}</Headline>}
      actions={
        <>
          {onDiscuss && (
            <PostAction icon="bubble" onPress={onDiscuss}>
              {replies > 0 ? t('news.discussN', { n: replies }) : t('news.discuss')}
            </PostAction>
          )}
          <PostAction icon="external" end href={url}>
            {t('news.readAt', { host })}
          </PostAction>
        </>
      }
    />
  )
}
