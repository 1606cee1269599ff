import { useState } from 'react'

import { PostAction } from '#app/ui/talk/PostAction.tsx'
import { compactCount } from '#social/format/socialTexts.ts'
import { upvote } from '#social/lens/client/lensActions.ts'

import { useLensT } from './texts.ts'
import type { LensDeeds } from './useLensDeed.ts'

/** `likes` is what the post had when it was read. */
export function LensLike({
  postId,
  likes,
  deeds: { act, blocked },
}: {
  postId: string
  likes: number
  deeds: LensDeeds
}) {
  const t = useLensT()
  const [liked, setLiked] = useState(false)
  return (
    <PostAction
      icon="heart"
      label={t('lf.likes')}
      pressed={liked}
      disabled={blocked || liked}
      onPress={() =>
        act(
          (actor) => upvote(actor, postId),
          () => setLiked(true),
        )
      }
    >
      {compactCount(likes + Number(liked))}
    </PostAction>
  )
}
