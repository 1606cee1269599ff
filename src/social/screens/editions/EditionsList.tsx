import type { InscribedPost } from '#social/inscription/InscribedPost.ts'
import { listEditions } from '#social/editions/readEditions.ts'
import { SalePosts, postsOf } from '#social/screens/sales/SalePosts.tsx'

import { useEditionT } from './texts.ts'

export function EditionsList({ onOpen }: { onOpen: (post: InscribedPost) => void }) {
  const t = useEditionT()
  return (
    <SalePosts
      readPage={readNewest}
      texts={{ empty: t('editions.empty'), error: t('editions.error'), older: t('editions.older') }}
      onOpen={onOpen}
    />
  )
}

async function readNewest(limit: number, cursor?: number) {
  const { items, next } = await listEditions(limit, cursor)
  return { items: await postsOf(items.map(({ id }) => id)), next }
}
