import { usePanelName } from '#app/guide/features/panelNames.ts'
import type { PanelProps } from '#app/navigation/PanelArgs.ts'
import { Panel } from '#app/ui/Panel.tsx'
import { PanelBar } from '#app/ui/PanelBar.tsx'
import { Title } from '#app/ui/Title.tsx'
import type { WalletAccount } from '#keyring/core/walletAccount.ts'

import { NftGalleryBody } from './NftGalleryBody.tsx'

export function NftGallery({ account, onClose }: PanelProps<'nfts'>) {
  const title = usePanelName()('nfts')
  return (
    <Panel wide label={title} onClose={onClose}>
      <PanelBar title={title} onClose={onClose} />
      <NftGalleryBody account={account} />
    </Panel>
  )
}

/** The gallery as a main tab. */
export function NftGalleryInline({ account }: { account: WalletAccount }) {
  const title = usePanelName()('nfts')
  return (
    <div className="z-column">
      <Title>{title}</Title>
      <NftGalleryBody account={account} />
    </div>
  )
}
