import { type ComponentType, createElement, useEffect, useMemo, useState } from 'react'

import { usePanelName } from '#app/guide/features/panelNames.ts'
import { useCommonT } from '#app/i18n/common.ts'
import { useSlot } from '#app/navigation/useSlot.ts'
import { useSettingsStore } from '#app/settings/settings.ts'
import { Button } from '#app/ui/Button.tsx'
import { Empty } from '#app/ui/Empty.tsx'
import { LinkButton } from '#app/ui/LinkButton.tsx'
import { GhostTiles, NftGrid, type NftTile } from '#app/ui/NftGrid.tsx'
import { Notice } from '#app/ui/Notice.tsx'
import { PanelErrorBoundary } from '#app/ui/PanelErrorBoundary.tsx'
import { collectibles } from '#config/deployment/collectibles.ts'
import { CHAINS } from '#core/chains/chains.ts'
import type { WalletAccount } from '#keyring/core/walletAccount.ts'

import type { NftItem } from './core/nftItem.ts'
import { splitSpamNfts } from './core/spamNfts.ts'
import { nftTiles } from './nftTiles.ts'
import { noteOpened } from './openedCollections.ts'
import { useNftsT } from './texts.ts'
import { useNfts } from './useNfts.ts'

declare module '#app/navigation/useSlot.ts' {
  interface Slots {
    /** Stands above the NFTs, of which it gets all, spam included. */
    NftVaultCard: ComponentType<{ account: WalletAccount; nfts: readonly NftItem[] }>
  }
}

const UNLISTED = CHAINS.filter(({ id }) => collectibles.blockscouts[id] === '').map(({ name }) => name)

/** An account's NFTs, with likely spam folded away. */
export function NftGalleryBody({ account }: { account: WalletAccount }) {
  const vaultCard = useSlot('NftVaultCard')
  const { data } = useNfts(account)
  return (
    <>
      {vaultCard && (
        <PanelErrorBoundary label="The vault" inline>
          {createElement(vaultCard, { account, nfts: data?.items ?? [] })}
        </PanelErrorBoundary>
      )}
      <Collection account={account} />
    </>
  )
}

function Collection({ account }: { account: WalletAccount }) {
  const t = useNftsT()
  const title = usePanelName()('nfts')
  const common = useCommonT()
  const paused = useSettingsStore((settings) => settings.privacyMode)
  const { data, isError, isFetching, refetch } = useNfts(account)
  const items = data?.items
  const { opened, shown, hidden } = useMemo(() => {
    const split = splitSpamNfts(items ?? [])
    return { opened: split.shown, shown: nftTiles(split.shown), hidden: nftTiles(split.hidden) }
  }, [items])
  useEffect(() => {
    if (opened.length > 0) noteOpened(account.id, opened)
  }, [account.id, opened])

  if (!data && !paused && !isError) return <GhostTiles label={common('common.loading')} />
  const unread = data?.unread ?? []
  const isIncomplete = isError || unread.length > 0
  return (
    <>
      {paused && <Notice icon="eyeOff">{t('nfts.paused')}</Notice>}
      {!paused && isIncomplete && (
        <Notice tone="wait">
          {isError ? t('nfts.failed') : t('nfts.unread', { networks: unread.join(', ') })}{' '}
          {isFetching ? (
            common('common.checking')
          ) : (
            <LinkButton onClick={() => void refetch()}>{common('act.retry')}</LinkButton>
          )}
        </Notice>
      )}
      {items?.length === 0 && !paused && <NoNfts isSure={!isIncomplete} />}
      {shown.length > 0 && <NftGrid label={title} tiles={shown} />}
      {shown.length === 0 && hidden.length > 0 && <p className="z-text">{t('nfts.allSpam')}</p>}
      {hidden.length > 0 && <LikelySpam key={account.id} tiles={hidden} />}
      {UNLISTED.length > 0 && (
        <p className="z-note">{t('nfts.unlisted', { networks: UNLISTED.join(', ') })}</p>
      )}
    </>
  )
}

function NoNfts({ isSure }: { isSure: boolean }) {
  const t = useNftsT()
  const hasKey = useSettingsStore((settings) => settings.ordiscanApiKey !== '')
  return (
    <Empty title={isSure ? t('nfts.empty.title') : t('nfts.empty.unsure')} text={t('nfts.empty.body')}>
      <p className="z-note">{t('nfts.empty.solana')}</p>
      {!hasKey && <p className="z-note">{t('nfts.empty.ordinals')}</p>}
    </Empty>
  )
}

/** Not drawn until asked for: loading a spam picture tells its sender that somebody looked. */
function LikelySpam({ tiles }: { tiles: readonly NftTile[] }) {
  const t = useNftsT()
  const [open, setOpen] = useState(false)
  const count = t('nfts.hiddenCount', { count: tiles.length })
  return (
    <>
      <div>
        <Button intent="ghost" expanded={open} onClick={() => setOpen(!open)}>
          {count} · {open ? t('nfts.hide') : t('nfts.show')}
        </Button>
      </div>
      {open && <Notice tone="bad">{t('nfts.hiddenWarn')}</Notice>}
      {open && <NftGrid label={count} tiles={tiles} dimmed />}
    </>
  )
}
