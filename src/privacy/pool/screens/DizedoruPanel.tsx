/*
 * Shows the pool's introduction, one tab per configured network with the account's holdings there,
 * and a note on how requests travel. The chosen network is the one piece of state kept here;
 * everything about the account is left to the component inside the tab.
 */
import { useState } from 'react'

import { renderRichText } from '#app/i18n/renderRichText.tsx'
import type { PanelProps } from '#app/navigation/PanelArgs.ts'
import { More } from '#app/ui/More.tsx'
import { Notice } from '#app/ui/Notice.tsx'
import { Panel } from '#app/ui/Panel.tsx'
import { PanelBar } from '#app/ui/PanelBar.tsx'
import { Tabs } from '#app/ui/Tabs.tsx'
import { DIZEDORU_NETWORKS, type DizedoruNetwork } from '#config/deployment/dizedoru.ts'
import { dizedoruTransport } from '#privacy/pool/service/dizedoruFetch.ts'

import { PoolHome } from './PoolHome.tsx'
import { useDzT } from './texts.ts'

/**
 * Both the tab open at the start and the fallback for an unknown tab id. The cast assumes that the
 * list is not empty.
 */
const [FIRST] = DIZEDORU_NETWORKS as readonly [DizedoruNetwork]
/**
 * Each id completes a text key, 'fees' becoming dz.details.fees, and the order here is the order
 * on screen.
 */
const DETAILS = ['public', 'hidden', 'operator', 'fees', 'checks'] as const

/** A privacy pool that others run, on seven networks. */
export function DizedoruPanel({ account, onClose }: PanelProps<'dizedoru'>) {
  const t = useDzT()
  const [network, setNetwork] = useState(FIRST)
  const rich = (text: string) => renderRichText(text, { b: (words) => <b>{words}</b> })
  // The key on PoolHome remounts it when the network changes, so an open sheet or a set-up error
  // of one network cannot linger under another. Without an EVM address the tab stays empty.
  return (
    <Panel label="Dizedoru" onClose={onClose}>
      <PanelBar title="Dizedoru" onClose={onClose} />
      <div className="z-group">
        <div className="z-stack">
          <p className="z-note">{t('dz.sub')}</p>
          <p className="z-text">{t('dz.intro')}</p>
        </div>
        <Tabs
          label={t('dz.networkAria')}
          tabs={DIZEDORU_NETWORKS.map(({ id, label }) => ({ id, text: label }))}
          open={network.id}
          onOpen={(id) => setNetwork(DIZEDORU_NETWORKS.find((one) => one.id === id) ?? FIRST)}
        >
          {account.evmAddress && <PoolHome key={network.id} network={network} account={account} />}
        </Tabs>
        {dizedoruTransport() === 'relay' ? (
          <Notice icon="shield">{rich(t('dz.relay'))}</Notice>
        ) : (
          <p className="z-note">{t('dz.direct')}</p>
        )}
        <More title={t('dz.details.summary')}>
          <ul className="z-points z-note">
            {DETAILS.map((id) => (
              <li key={id}>{rich(t(`dz.details.${id}`))}</li>
            ))}
            <li>{t('dz.details.thirdParty')}</li>
          </ul>
        </More>
      </div>
    </Panel>
  )
}
