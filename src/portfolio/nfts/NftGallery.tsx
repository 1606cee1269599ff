import type { PanelProps } from '#app/navigation/PanelArgs.ts'
import { Panel } from '#app/ui/Panel.tsx'
import { PanelBar } from '#app/ui/PanelBar.tsx'
import { Title } from '#app/ui/Title.tsx'
import type { WalletAccount } from '#keyring/core/walletAccount.ts'

import { NftGalleryBody } from './NftGalleryBody.tsx'
import { useNftsT } from './texts.ts'

export function NftGallery({ account, onClose }: PanelProps<'nfts'>) {
  const t = useNftsT()
  return (
    <Panel wide label={t('nfts.title')} onClose={onClose}>
      <PanelBar title={t('nfts.title')} onClose={onClose} />
      <NftGalleryBody account={account} />
    </Panel>
  )
}

/** The gallery as a main tab. */
export function NftGalleryInline({ account }: { account: WalletAccount }) {
  const t = useNftsT()
  return (
    <div className="z-column">
      <Title>{t('nfts.title')}</Title>
      <NftGalleryBody account={account} />
    </div>
  )
}
