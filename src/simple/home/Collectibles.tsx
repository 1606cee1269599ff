import { useMemo } from 'react'

import { NftGrid } from '#app/ui/NftGrid.tsx'
import { Section } from '#app/ui/Section.tsx'
import type { NftItem } from '#portfolio/nfts/core/nftItem.ts'
import { splitSpamNfts } from '#portfolio/nfts/core/spamNfts.ts'
import { useHomePictures } from '#portfolio/nfts/openedCollections.ts'
import { nftTiles } from '#portfolio/nfts/nftTiles.ts'
import { useSimpleT } from '#simple/texts.ts'

const ON_SHELF = 12

/** The first NFTs that aren't spam. Left out when there are none. */
export function Collectibles({
  accountId,
  nfts,
  onOpen,
}: {
  accountId: string
  nfts: readonly NftItem[]
  onOpen: () => void
}) {
  const t = useSimpleT()
  const onHome = useHomePictures(accountId)
  const { shown } = useMemo(() => splitSpamNfts(nfts), [nfts])
  if (shown.length === 0) return null
  return (
    <Section title={t('sec.collectibles')} aside={<span className="z-note">{shown.length}</span>}>
      <NftGrid
        shelf
        label={t('sec.collectibles')}
        tiles={nftTiles(shown.slice(0, ON_SHELF).map(onHome))}
        onOpen={onOpen}
      />
    </Section>
  )
}
