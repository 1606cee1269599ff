import { INSCRIPTION_ADDRESS } from '#config/deployment/social.ts'
import type { InscribedPost } from '#social/inscription/InscribedPost.ts'

import { usePostT } from './texts.ts'

/** What somebody needs to look the post up on Monad without this app. */
export function Proof({ item: { author, inscription } }: { item: InscribedPost }) {
  const t = usePostT()
  const { root, chunks, size, block } = inscription
  const parts = { chunks, bytes: size.toLocaleString(), block: block.toString() }
  return (
    <div className="z-note">
      <p>{t('proof.body')}</p>
      <p>{t('proof.root', { root })}</p>
      <p>{t(chunks === 1 ? 'proof.chunks.one' : 'proof.chunks.other', parts)}</p>
      <p>{t('proof.author', { author })}</p>
      <p>{t('proof.contract', { contract: INSCRIPTION_ADDRESS })}</p>
    </div>
  )
}
