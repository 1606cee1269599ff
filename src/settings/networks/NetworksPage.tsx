/*
 * Lists the built-in networks followed by the person's own, with two ways to add more below: a
 * search, offered only if the host has '/chains', and a form to fill in by hand. Both write to the
 * settings store that this page reads, so a new network appears in the list without any callback
 * between them.
 */
import { useState } from 'react'

import { useSettingsStore } from '#app/settings/settings.ts'
import { Section } from '#app/ui/Section.tsx'
import { hostHas } from '#config/deployment/backend.ts'
import { CHAINS } from '#core/chains/chains.ts'

import { ChainSearch } from './ChainSearch.tsx'
import { ManualNetworkForm } from './ManualNetworkForm.tsx'
import { NetworkRow } from './NetworkRow.tsx'
import { useNetworksT } from './texts.ts'

export function NetworksPage() {
  const t = useNetworksT()
  // Selects this list alone; the rows read the other settings themselves.
  const own = useSettingsStore((settings) => settings.userNetworks)
  // The form is open or closed by this alone, whether or not the search is offered.
  const [manual, setManual] = useState(false)
  return (
    <>
      <div className="z-pane z-rows z-network-list">
        {[...CHAINS, ...own].map((chain) => (
          <NetworkRow key={chain.id} chain={chain} />
        ))}
      </div>
      <Section title={t('net.add')}>
        <div className="z-group">
          {hostHas('/chains') && <ChainSearch />}
          <button
            className="z-btn btn-plain z-btn--plain"
            type="button"
            aria-expanded={manual}
            onClick={() => setManual(!manual)}
          >
            {t(manual ? 'net.hideManual' : 'net.showManual')}
          </button>
          {/* What was typed stays while it is hidden. */}
          <div hidden={!manual}>
            <ManualNetworkForm />
          </div>
        </div>
      </Section>
    </>
  )
}
