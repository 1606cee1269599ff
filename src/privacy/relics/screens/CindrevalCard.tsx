/*
 * Shows one closed row for the vault and, once the person opens it, the vault screen in its place.
 * That screen sits behind a dynamic import, with two ghost rows as its fallback.
 */
import { useState } from 'react'

import { GhostRows } from '#app/ui/GhostRows.tsx'
import { lazyScreen } from '#app/ui/lazyScreen.ts'
import { Row } from '#app/ui/Row.tsx'
import { Rows } from '#app/ui/Rows.tsx'
import { cindreval } from '#config/deployment/relics.ts'
import type { WalletAccount } from '#keyring/core/walletAccount.ts'
import type { NftItem } from '#portfolio/nfts/core/nftItem.ts'

import { useCdrT } from './texts.ts'

const OpenVault = lazyScreen(
  () => import('./OpenVault.tsx').then((file) => file.OpenVault),
  () => <GhostRows count={2} />,
)

/** What was read with the account's secret goes when it is closed. */
export function CindrevalCard({ account, nfts }: { account: WalletAccount; nfts: readonly NftItem[] }) {
  const t = useCdrT()
  // The account's id is kept, not a flag: a card opened for account A shows the closed row again
  // as soon as it is given account B.
  const [opened, setOpened] = useState<string>()
  if (!account.evmAddress || !cindreval) return null
  if (opened === account.id)
    return <OpenVault account={account} nfts={nfts} onClose={() => setOpened(undefined)} />
  return (
    <Rows>
      <Row
        icon="vault"
        name="Cindreval"
        note={t('cdr.closed.desc')}
        go={t('cdr.open')}
        onClick={() => setOpened(account.id)}
      />
    </Rows>
  )
}
