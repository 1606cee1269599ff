import { PostOffers } from '#app/ui/talk/PostOffers.tsx'
import { EditionBar } from '#social/screens/editions/EditionBar.tsx'
import { GliskBar } from '#social/screens/market/GliskBar.tsx'
import type { PostOfferProps } from '#social/screens/slots.ts'

/** What can be bought of a post, which is one of the two or none. */
export const PostSales = (post: PostOfferProps) => (
  <PostOffers>
    <EditionBar {...post} />
    <GliskBar {...post} />
  </PostOffers>
)
