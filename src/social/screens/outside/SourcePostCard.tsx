/*
 * Turns one SourcePost into a PostCard: who wrote it, how long ago, its text, pictures and counts,
 * and a menu to hide it, copy its link or open it. The counts, the text and the video row each
 * appear only if the post has them. The card keeps no state of its own. Hiding goes to the sources
 * store by the key of the post, and nothing here waits for an answer.
 */
import { copyText } from '#app/ui/copyText.ts'
import { OverflowMenu } from '#app/ui/OverflowMenu.tsx'
import { Avatar } from '#app/ui/talk/Avatar.tsx'
import { PostAction } from '#app/ui/talk/PostAction.tsx'
import { PostCard } from '#app/ui/talk/PostCard.tsx'
import { mediaUrl } from '#config/deployment/lens.ts'
import { outsideWords } from '#lib/format/speaksAsUs.ts'
import { compactCount, timeAgo } from '#social/format/socialTexts.ts'
import { PostText } from '#social/screens/post/PostText.tsx'
import { sourceDisplayName } from '#social/sources/sourceAdapters.ts'
import type { SourcePost } from '#social/sources/SourcePost.ts'
import { useSourcesStore } from '#social/sources/store/useSourcesStore.ts'
import { useSocialStore } from '#social/store/useSocialStore.ts'

import { SourcePictures } from './SourcePictures.tsx'
import { useOutsideT } from './texts.ts'

/** A post of a linked network. Whatever leads on opens on that network, which isn't told where the person came from. */
export function SourcePostCard({ post }: { post: SourcePost }) {
  const t = useOutsideT()
  // If this is off, the avatar gets no pictureUrl at all, even when the author has a picture.
  const autoPictures = useSocialStore((store) => store.autoPictures)
  const { author, at, link, stats, text, video } = post
  const handle = outsideWords(author.handle)
  // A post that isn't a repost has null here. The fallback hands on a string, and an empty result
  // is falsy, so the card gets no repost line above it.
  const repostBy = outsideWords(post.repostBy ?? '')
  const name = sourceDisplayName(post.source)
  return (
    <PostCard
      above={repostBy && t('src.repost', { who: repostBy })}
      avatar={
        <Avatar
          address={author.id}
          name={author.name}
          size={40}
          pictureUrl={autoPictures && author.picture ? mediaUrl(author.picture) : undefined}
        />
      }
      author={author.name}
      byline={
        <>
          {handle && handle !== author.name && <span dir="auto">{handle}</span>} · {timeAgo(at)}
        </>
      }
      menu={
        <OverflowMenu
          label={t('src.options')}
          items={[
            {
              icon: 'eyeOff',
              text: t('src.hide'),
              // Read through getState at the click, so the card doesn't subscribe to the sources
              // store and isn't drawn again with its every change.
              onChoose: () => useSourcesStore.getState().hide(post.key),
            },
            { icon: 'copy', text: t('src.copy'), onChoose: () => void copyText(link, t('src.copyLabel')) },
            {
              icon: 'external',
              text: t('src.open', { name }),
              // With noopener the opened page has no window.opener and the call returns null, so
              // there is no window to keep.
              onChoose: () => void window.open(link, '_blank', 'noopener,noreferrer'),
            },
          ]}
        />
      }
      body={text && <PostText text={text} links />}
      actions={
        <>
          {stats && (
            <>
              <PostAction icon="bubble" label={t('src.replies')} href={link}>
                {compactCount(stats.replies)}
              </PostAction>
              <PostAction icon="repost" label={t('src.reposts')}>
                {compactCount(stats.reposts)}
              </PostAction>
              <PostAction icon="heart" label={t('src.likes')}>
                {compactCount(stats.likes)}
              </PostAction>
            </>
          )}
          <PostAction end href={link}>
            {t('src.on', { name })}
          </PostAction>
        </>
      }
    >
      <SourcePictures images={post.images} trusted={post.trustedMedia} />
      {video && (
        <div>
          <PostAction icon="external" href={link}>
            {t('src.video')} · {t('src.watch', { name })}
          </PostAction>
        </div>
      )}
    </PostCard>
  )
}
