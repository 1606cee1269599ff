/*
 * Shows what the account holds in Zcash, open and shielded, and leads on to receiving, sending and
 * the shielded wallet. One piece of state picks the screen: while it is set, that screen stands in
 * place of the hub, and closing it comes back here, not to whoever opened the panel. The shielded
 * tile exists only in the Android app; its absence also changes which lines and which lit tile the
 * hub shows.
 */
import { useQuery } from '@tanstack/react-query'
import { useState } from 'react'

import { agoText } from '#app/i18n/agoText.ts'
import { renderRichText } from '#app/i18n/renderRichText.tsx'
import type { PanelProps } from '#app/navigation/PanelArgs.ts'
import { isAndroidApp } from '#app/session/platform/nativeShell.ts'
import { zcashNativeAvailable } from '#app/session/platform/nativeZcash.ts'
import { AddressBlock } from '#app/ui/AddressBlock.tsx'
import type { Tile } from '#app/ui/Tiles.tsx'
import { ZcashIcon } from '#app/ui/ZcashIcon.tsx'
import { hdAccountNumber } from '#keyring/core/hdAccountNumber.ts'
import { formatAmount, formatCoinAmount } from '#lib/format/amount.ts'
import { spendableOf } from '#portfolio/core/spendableOf.ts'
import { CoinHub } from '#privacy/hub/CoinHub.tsx'
import { usePrivacyHubT } from '#privacy/hub/texts.ts'
import { useCoinTiles } from '#privacy/hub/useCoinTiles.ts'
import { usePrivateCoins } from '#privacy/hub/usePrivateCoins.ts'
import { HoldingSendScreen } from '#send/holding/HoldingSendScreen.tsx'

import { ZcashShieldedSheet } from './ZcashShieldedSheet.tsx'

export function ZcashHubPanel({ account, onClose }: PanelProps<'zcash'>) {
  const t = usePrivacyHubT()
  const { zec, snapshot, holding } = usePrivateCoins(account)
  const [screen, setScreen] = useState<'send' | 'shielded'>()
  const [isReceiving, setIsReceiving] = useState(false)
  // A tile, not a wallet, and undefined outside the Android app. Opening it only sets the screen.
  const wallet = useShieldedWallet(account.id, () => setScreen('shielded'))
  const held = holding('ZEC')
  const { receive, send, others } = useCoinTiles('ZEC', held, {
    receive: { note: t('hub.zec.receiveSub'), onClick: () => setIsReceiving(!isReceiving) },
    send: { note: t('hub.zec.fromTransparent'), onClick: () => setScreen('send') },
  })
  const leave = () => setScreen(undefined)
  // The early returns stand below all the hooks, as React needs them called in the same order on
  // each render.
  if (screen === 'shielded') return <ZcashShieldedSheet account={account} onClose={leave} />
  if (screen === 'send')
    return (
      <HoldingSendScreen
        target={{ kind: 'utxo', coin: 'zcash' }}
        account={account}
        {...(held ? spendableOf(held) : { max: 0 })}
        onClose={leave}
      />
    )
  // Null means not known and gets the text; a known 0 is shown as an amount.
  const figure = (amount: number | null, unknown: string) =>
    amount === null ? unknown : `${formatCoinAmount(amount)} ZEC`
  return (
    <CoinHub
      mark={<ZcashIcon size={44} />}
      title="Zcash"
      sub={t('hub.zec.sub')}
      symbol="ZEC"
      coin={zec}
      lines={{
        // Without a wallet to scan with, the line would promise something.
        [t('hub.zec.shielded')]:
          (wallet || zec.shielded !== null) && figure(zec.shielded, t('hub.zec.openToScan')),
        [t('hub.transparent')]: figure(zec.amount, t('hub.receiveReady')),
        [t('hub.zec.scanned')]:
          snapshot &&
          t('hub.zec.block', { height: formatAmount(snapshot.height, 0), ago: agoText(snapshot.at) }),
      }}
      tiles={[...(wallet ? [wallet] : []), { ...receive, lit: !wallet }, send, ...others]}
      about={renderRichText(t('hub.zec.about'), { b: (text) => <b>{text}</b> })}
      onClose={onClose}
    >
      {isReceiving && (
        <>
          <AddressBlock label={t('hub.zec.tAddr')} address={account.zcashAddress} note={t('hub.zec.tNote')} />
          {wallet && !wallet.disabled && <p className="z-note">{t('hub.zec.shieldedAddrNote')}</p>}
        </>
      )}
    </CoinHub>
  )
}

/** Only the Android app has an engine for shielded money. */
function useShieldedWallet(accountId: string, open: () => void): Tile | undefined {
  const t = usePrivacyHubT()
  const isAndroid = isAndroidApp()
  // An answer never goes stale, so the app isn't asked again while it is cached. Elsewhere than on
  // Android it isn't asked at all.
  const { data: hasEngine } = useQuery({
    queryKey: ['zcash-engine'],
    queryFn: zcashNativeAvailable,
    enabled: isAndroid,
    staleTime: Infinity,
  })
  if (!isAndroid) return undefined
  // The shielded sheet needs the account's number for setting up and sending, and an imported
  // account has none.
  const isImported = hdAccountNumber(accountId) === undefined
  // An imported account is named first, whatever the engine says. While the engine's answer is
  // still out, `hasEngine` is undefined and nothing blocks yet.
  const blocked = isImported ? t('importedNoZcash') : hasEngine === false && t('hub.zec.noEngine')
  return {
    id: 'shielded',
    icon: 'shield',
    name: t('hub.zec.wallet'),
    note: blocked || t('hub.zec.walletSub'),
    lit: !blocked,
    disabled: Boolean(blocked),
    // A press before the engine is known to be there does nothing, although the tile is already
    // lit.
    onClick: () => {
      if (hasEngine) open()
    },
  }
}
