/*
 * Shows the Monero hub, or the send screen in its place while isSending is set. Amounts come from
 * two sources: the coin entry gives the note and the locked amount, and the holding gives what can
 * be spent. The tiles steer the local state: send swaps the whole screen, while receive and keys
 * open a block below the hub. Closing the send screen returns to the hub with that block as it
 * was.
 */
import { useState } from 'react'

import type { PanelProps } from '#app/navigation/PanelArgs.ts'
import { AddressBlock } from '#app/ui/AddressBlock.tsx'
import { MoneroIcon } from '#app/ui/MoneroIcon.tsx'
import { useSettingsStore } from '#app/settings/settings.ts'
import { hostLacks } from '#config/deployment/backend.ts'
import { formatCoinAmount } from '#lib/format/amount.ts'
import { spendableOf } from '#portfolio/core/spendableOf.ts'
import { CoinHub } from '#privacy/hub/CoinHub.tsx'
import { usePrivacyHubT } from '#privacy/hub/texts.ts'
import { useCoinTiles } from '#privacy/hub/useCoinTiles.ts'
import { usePrivateCoins } from '#privacy/hub/usePrivateCoins.ts'
import { MoneroKeysReveal } from '#security/secrets/MoneroKeysReveal.tsx'
import { HoldingSendScreen } from '#send/holding/HoldingSendScreen.tsx'

export function MoneroHubPanel({ account, onClose }: PanelProps<'monero'>) {
  const t = usePrivacyHubT()
  const { xmr, holding } = usePrivateCoins(account)
  const hasServer = useSettingsStore((settings) => !hostLacks(settings.moneroLws))
  const [isSending, setIsSending] = useState(false)
  const [block, setBlock] = useState<'receive' | 'keys'>()
  // One value holds the open block, so opening the keys closes the address and the other way
  // round. A second press on the same tile sets it to undefined and closes the block.
  const toggle = (wanted: 'receive' | 'keys') => () => setBlock(block === wanted ? undefined : wanted)
  const held = holding('XMR')
  const { receive, send, others } = useCoinTiles('XMR', held, {
    receive: { note: t('hub.xmr.receiveSub'), onClick: toggle('receive') },
    send: { note: t('hub.xmr.proven'), onClick: () => setIsSending(true) },
  })
  // Without a holding the maximum is 0, so the send screen still gets a max.
  const spendable = held ? spendableOf(held) : { max: 0 }
  // The early return comes after the hooks, whose order must not change between renders.
  if (isSending)
    return (
      <HoldingSendScreen
        target={{ kind: 'xmr' }}
        account={account}
        {...spendable}
        onClose={() => setIsSending(false)}
      />
    )
  // Takes the percentage out of a note of exactly this form: "scanning 42%" gives "42". Another
  // note, or none, gives undefined, and the status line then has no text. The wording must match
  // whatever writes the note, or the progress disappears.
  const scanned = /^scanning (\d{1,3})%$/.exec(xmr.note ?? '')?.[1]
  const figure = (amount: number) => `${formatCoinAmount(amount)} XMR`
  return (
    <CoinHub
      mark={<MoneroIcon size={44} />}
      title="Monero"
      sub={t('hub.xmr.sub')}
      symbol="XMR"
      coin={xmr}
      lines={{
        [t('hub.xmr.spendable')]: xmr.amount === null ? t('hub.receiveReady') : figure(spendable.max),
        [t('hub.xmr.locked')]: Boolean(xmr.locked) && figure(xmr.locked ?? 0),
        [t('hub.status')]: scanned && t('hub.scanning', { pct: scanned }),
      }}
      tiles={[
        { ...receive, lit: true },
        send,
        ...others,
        {
          id: 'keys',
          icon: 'key',
          name: t('hub.xmr.keys'),
          note: t('hub.xmr.keysSub'),
          onClick: toggle('keys'),
        },
      ]}
      about={t(hasServer ? 'hub.xmr.about' : 'hub.xmr.noServer')}
      onClose={onClose}
    >
      {block === 'receive' && (
        <AddressBlock
          label={t('hub.xmr.addr')}
          address={account.moneroAddress}
          note={t('hub.xmr.addrNote')}
        />
      )}
      {block === 'keys' && <MoneroKeysReveal />}
    </CoinHub>
  )
}
