import { useState } from 'react'

import { useSettingsStore } from '#app/settings/settings.ts'
import { copyText } from '#app/ui/copyText.ts'
import { OverflowMenu } from '#app/ui/OverflowMenu.tsx'
import { Avatar } from '#app/ui/talk/Avatar.tsx'
import { MediaCover } from '#app/ui/talk/MediaCover.tsx'
import { MediaGrid } from '#app/ui/talk/MediaGrid.tsx'
import { PostAction } from '#app/ui/talk/PostAction.tsx'
import { PostCard } from '#app/ui/talk/PostCard.tsx'
import { compactCount, timeAgo } from '#social/format/socialTexts.ts'
import { PostText } from '#social/screens/post/PostText.tsx'
import { sourceDisplayName } from '#social/sources/sourceAdapters.ts'
import type { SourcePost } from '#social/sources/SourcePost.ts'
import { useSourcesStore } from '#social/sources/store/useSourcesStore.ts'
import { useSocialStore } from '#social/store/useSocialStore.ts'

import { useOutsideT } from './texts.ts'

/** A post of a linked network. Whatever leads on opens on that network, which isn't told where the person came from. */
export function SourcePostCard({ post }: { post: SourcePost }) {
  const t = useOutsideT()
  const autoPictures = useSocialStore((store) => store.autoPictures)
  const { author, at, link, stats, repostBy, text, video } = post
  const name = sourceDisplayName(post.source)
  return (
    <PostCard
      above={repostBy && t('src.repost', { who: repostBy })}
      avatar={
        <Avatar
          address={author.id}
          name={author.name}
          size={40}
          pictureUrl={autoPictures ? (author.picture ?? undefined) : undefined}
        />
      }
      author={author.name}
      byline={
        <>
          {author.handle !== author.name && <span dir="auto">{author.handle}</span>} · {timeAgo(at)}
        </>
      }
      menu={
        <OverflowMenu
          label={t('src.options')}
          items={[
            {
              icon: 'eyeOff',
              text: t('src.hide'),
              onChoose: () => useSourcesStore.getState().hide(post.key),
            },
            { icon: 'copy', text: t('src.copy'), onChoose: () => void copyText(link, t('src.copyLabel')) },
            {
              icon: 'external',
              text: t('src.open', { name }),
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
      <SourcePictures post={post} />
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

/** Pictures load by themselves only from the network's own hosts, and only if the person wants that. */
function SourcePictures({ post: { images, trustedMedia } }: { post: SourcePost }) {
  const t = useOutsideT()
  const autoPictures = useSocialStore((store) => store.autoPictures)
  const isPrivate = useSettingsStore((settings) => settings.privacyMode)
  const [asked, setAsked] = useState(false)
  const n = images.length
  if (n === 0) return null
  if (isPrivate) return <MediaCover>{t('src.pic.private')}</MediaCover>
  if (!asked && !(autoPictures && trustedMedia)) {
    return (
      <MediaCover note={t('src.pic.note')} onPress={() => setAsked(true)}>
        {n === 1 ? t('src.pic.show') : t('src.pic.showN', { n })}
      </MediaCover>
    )
  }
  return (
    <MediaGrid
      pictures={images.map((url) => ({ url, alt: t('src.pic.alt') }))}
      openLabel={t('src.pic.open')}
      viewerLabel={t('src.pic.alt')}
    />
  )
}
