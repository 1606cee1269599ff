import { useState } from 'react'

import { copyText } from '#app/ui/copyText.ts'
import { OverflowMenu } from '#app/ui/OverflowMenu.tsx'
import { Avatar } from '#app/ui/talk/Avatar.tsx'
import { PostAction } from '#app/ui/talk/PostAction.tsx'
import { PostCard } from '#app/ui/talk/PostCard.tsx'
import { mediaUrl } from '#config/deployment/lens.ts'
import { lensTopic } from '#core/social/records/topics.ts'
import { compactCount, timeAgo } from '#social/format/socialTexts.ts'
import { inscriptionsLive } from '#social/inscription/inscriptionContract.ts'
import { countUnder } from '#social/inscription/readPosts.ts'
import type { LensFeedPost } from '#social/lens/hosted/lensFeedFile.ts'
import { lensAuthorDisplay, lensPostLink } from '#social/lens/hosted/lensPostTexts.ts'
import { SourcePictures } from '#social/screens/outside/SourcePictures.tsx'
import { PostText } from '#social/screens/post/PostText.tsx'
import { usePostT } from '#social/screens/post/texts.ts'
import { useAuthorMenu } from '#social/screens/post/useAuthorMenu.ts'
import { useIsLive } from '#social/screens/useIsLive.ts'
import { useSocialStore } from '#social/store/useSocialStore.ts'

import { KeepSheet } from './KeepSheet.tsx'
import { LensLike } from './LensLike.tsx'
import { LensReplyField } from './LensReplyField.tsx'
import { useLensT } from './texts.ts'
import { useLensDeed } from './useLensDeed.ts'
import { WatchOnLens } from './WatchOnLens.tsx'

/** A post that the app's backend brings from Lens. It can be answered there, and kept on Monad. */
export function LensFeedCard({ post }: { post: LensFeedPost }) {
  const t = useLensT()
  const autoPictures = useSocialStore((store) => store.autoPictures)
  const deeds = useLensDeed()
  const isLive = useIsLive()
  const [replying, setReplying] = useState(false)
  const [keeping, setKeeping] = useState(false)
  const { author, at, text, images, video, app, stats } = post
  const { name, handle } = lensAuthorDisplay(post)
  return (
    <PostCard
      avatar={
        <Avatar
          address={author.address}
          size={40}
          pictureUrl={autoPictures && author.picture ? mediaUrl(author.picture) : undefined}
        />
      }
      author={name}
      byline={
        <>
          {name !== handle && <span dir="auto">{handle}</span>} · {timeAgo(at)}
        </>
      }
      menu={<LensPostMenu post={post} />}
      body={text && <PostText text={text} />}
      actions={
        <>
          <PostAction
            icon="bubble"
            label={t('lf.comments')}
            expanded={replying}
            disabled={deeds.blocked}
            onPress={deeds.linked ? () => setReplying(!replying) : deeds.askForLink}
          >
            {compactCount(stats.comments)}
          </PostAction>
          <PostAction icon="repost" label={t('lf.reposts')}>
            {compactCount(stats.reposts)}
          </PostAction>
          <LensLike postId={post.id} likes={stats.likes} deeds={deeds} />
          {isLive !== false && (
            <PostAction icon="gem" title={t('lf.keepTitle')} onPress={() => setKeeping(true)}>
              {t('lf.keep')}
            </PostAction>
          )}
          <PostAction end href={lensPostLink(post)}>
            {app ? t('lf.onLensVia', { app }) : t('lf.onLens')}
          </PostAction>
          {replying && deeds.linked && (
            <LensReplyField
              postId={post.id}
              handle={handle}
              deeds={deeds}
              onReplied={() => setReplying(false)}
            />
          )}
        </>
      }
    >
      <SourcePictures images={images} trusted />
      {video && <WatchOnLens href={lensPostLink(post)} />}
      {keeping && <KeepSheet post={post} onClose={() => setKeeping(false)} />}
    </PostCard>
  )
}

function LensPostMenu({ post }: { post: LensFeedPost }) {
  const t = useLensT()
  const words = usePostT()
  const link = lensPostLink(post)
  const author = useAuthorMenu(post.author.address)
  const { hideLens } = useSocialStore.getState()
  const [copies, setCopies] = useState(0)
  const countCopies = () => {
    const count = async () => ((await inscriptionsLive()) ? countUnder(lensTopic(post.id)) : 0)
    // The count is optional.
    count().then(setCopies, () => undefined)
  }
  return (
    <OverflowMenu
      label={words('post.options')}
      onOpen={countCopies}
      note={copies > 0 && t(copies === 1 ? 'lf.copies.one' : 'lf.copies.other', { n: copies })}
      items={[
        author.follow,
        { icon: 'eyeOff', text: words('post.hide'), onChoose: () => hideLens(post.id) },
        author.block,
        { icon: 'copy', text: t('lf.copyLink'), onChoose: () => void copyText(link, t('lf.linkLabel')) },
        {
          icon: 'external',
          text: t('lf.openOnLens'),
          onChoose: () => void window.open(link, '_blank', 'noopener,noreferrer'),
        },
      ]}
    />
  )
}
