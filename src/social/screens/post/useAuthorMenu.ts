import type { MenuItem } from '#app/ui/OverflowMenu.tsx'
import { toast } from '#app/ui/toast.ts'
import { useSocialStore } from '#social/store/useSocialStore.ts'

import { usePostT } from './texts.ts'

/** What a post's menu offers about its author. It is between the reader and this device. */
export function useAuthorMenu(author: string): Record<'follow' | 'block', MenuItem> {
  const t = usePostT()
  const { follow, unfollow, block } = useSocialStore.getState()
  const follows = useSocialStore((store) => store.following.includes(author.toLowerCase()))
  return {
    follow: {
      icon: follows ? 'minus' : 'plus',
      text: t(follows ? 'post.unfollow' : 'post.follow'),
      onChoose: () => {
        if (follows) unfollow(author)
        else follow(author)
        toast(t(follows ? 'post.unfollowed' : 'post.followed'))
      },
    },
    block: {
      icon: 'block',
      text: t('post.block'),
      destructive: true,
      onChoose: () => {
        block(author)
        toast(t('post.blocked'))
      },
    },
  }
}
