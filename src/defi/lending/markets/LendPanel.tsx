/*
 * Shows an account's Aave supplies and loans and its Morpho vaults, in three tabs that draw on two
 * queries. Supply and borrow are two views of the same Aave read, while the vaults tab has a query
 * of its own, so one may fail without hiding the other. AaveTab is keyed by the tab, which makes
 * React mount it anew on a switch between supply and borrow and so drops the state it held.
 */
import { useState } from 'react'
import type { Address } from 'viem'

import { usePanelName } from '#app/guide/features/panelNames.ts'
import type { PanelProps } from '#app/navigation/PanelArgs.ts'
import { Tabs } from '#app/ui/Tabs.tsx'
import { MORPHO_VAULTS, type MorphoVault } from '#config/deployment/lending.ts'
import { lendingKeys } from '#config/storageKeys/lending.ts'

import { readAaveAccount } from './aave/aaveReads.ts'
import { AaveTab } from './aave/AaveTab.tsx'
import { readMorphoVaults } from './morpho/morphoReads.ts'
import { VaultsTab } from './morpho/VaultsTab.tsx'
import { LendScreen } from './screens/LendScreen.tsx'
import { useLendT } from './screens/texts.ts'
import { useLendQuery } from './screens/useLendQuery.ts'
import { usePastedVaults } from './screens/usePastedVaults.ts'
import { WhenRead } from './screens/WhenRead.tsx'

const TABS = ['supply', 'borrow', 'vaults'] as const
/**
 * These become parts of text keys: 'liq' gives lend.gate.liqTitle and lend.gate.liqBody, so a new
 * entry needs both texts.
 */
const RISKS = ['liq', 'rates', 'notProtocol'] as const

export function LendPanel({ account, initialTab = 'supply', onClose }: PanelProps<'lend'>) {
  const t = useLendT()
  const title = usePanelName()('lend')
  const owner = account.evmAddress as Address
  const [tab, setTab] = useState(initialTab)
  const [pasted, addVault] = usePastedVaults<MorphoVault>(lendingKeys.pastedVaults, 'address', MORPHO_VAULTS)
  const vaults = [...MORPHO_VAULTS, ...pasted]
  const aave = useLendQuery(['aave', owner], () => readAaveAccount(owner))
  // Keyed by the length of the list, so a vault added by the user causes a new read.
  const morpho = useLendQuery(['morpho', owner, vaults.length], async () => {
    const states = await readMorphoVaults(owner, vaults)
    // An empty result counts as a failed read, so that it isn't shown as a list without vaults. A
    // result that is merely shorter than the list passes.
    if (states.length === 0) throw new Error('No vault could be read')
    return states
  })
  return (
    <LendScreen
      account={account}
      title={title}
      subtitle={t('lend.subtitle')}
      footer={t('lend.footer')}
      gate={{
        flag: lendingKeys.acknowledged,
        title: t('lend.gate.title'),
        risks: RISKS.map((risk) => ({
          title: t(`lend.gate.${risk}Title`),
          body: t(`lend.gate.${risk}Body`),
        })),
      }}
      onClose={onClose}
    >
      <Tabs
        label={title}
        tabs={TABS.map((id) => ({ id, text: t(`lend.tab.${id}`) }))}
        open={tab}
        onOpen={setTab}
      >
        {tab === 'vaults' ? (
          <WhenRead query={morpho}>
            {(states) => <VaultsTab states={states} vaults={vaults} onAdd={addVault} />}
          </WhenRead>
        ) : (
          <WhenRead query={aave}>{(loan) => <AaveTab key={tab} side={tab} loan={loan} />}</WhenRead>
        )}
      </Tabs>
    </LendScreen>
  )
}
