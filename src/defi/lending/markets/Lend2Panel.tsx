/*
 * Shows an account's lending at Euler and Curvance in two tabs of one screen. Both queries are set
 * up whichever tab is open, and WhenRead hands a tab the data of its query. Euler vaults pasted by
 * the user are read together with the account and passed on with addVault, so that the tab can add
 * more. The risk gate has its own flag, acknowledged2, so accepting the risks of the other lending
 * panel doesn't count here.
 */
import { useState } from 'react'
import type { Address } from 'viem'

import type { PanelProps } from '#app/navigation/PanelArgs.ts'
import { Tabs } from '#app/ui/Tabs.tsx'
import { EULER_VAULTS, type EulerMarketEntry } from '#config/deployment/lending.ts'
import { lendingKeys } from '#config/storageKeys/lending.ts'

import { CurvanceTab } from './curvance/CurvanceTab.tsx'
import { readCurvance } from './curvance/readCurvanceUser.ts'
import { EulerTab } from './euler/EulerTab.tsx'
import { readEuler } from './euler/readEulerAccount.ts'
import { useLend2T } from './screens/lend2Texts.ts'
import { LendScreen } from './screens/LendScreen.tsx'
import { useLendT } from './screens/texts.ts'
import { useLendQuery } from './screens/useLendQuery.ts'
import { usePastedVaults } from './screens/usePastedVaults.ts'
import { WhenRead } from './screens/WhenRead.tsx'

const TITLE = 'Euler & Curvance'
const TABS = [
  { id: 'euler', text: 'Euler' },
  { id: 'curvance', text: 'Curvance' },
] as const

export function Lend2Panel({ account, initialTab = 'euler', onClose }: PanelProps<'lend2'>) {
  const t = useLendT()
  const t2 = useLend2T()
  const owner = account.evmAddress as Address
  // initialTab counts at the first render; changing the prop later doesn't move the tab.
  const [tab, setTab] = useState(initialTab)
  const [pasted, addVault] = usePastedVaults<EulerMarketEntry>(
    lendingKeys.pastedEulerVaults,
    'borrowVault',
    EULER_VAULTS,
  )
  // The number of pasted vaults is in the key so that adding one, say from 2 to 3, leads to a new
  // read instead of the result for the shorter list.
  const euler = useLendQuery(['euler', owner, pasted.length], () => readEuler(owner, pasted))
  const curvance = useLendQuery(['curvance', owner], () => readCurvance(owner))
  return (
    <LendScreen
      account={account}
      title={TITLE}
      subtitle={t2('lend2.subtitle')}
      footer={t2('lend2.footer')}
      gate={{
        flag: lendingKeys.acknowledged2,
        title: t2('lend2.gate.title'),
        risks: [
          { title: t('lend.gate.liqTitle'), body: t2('lend2.gate.liqBody') },
          { title: t2('lend2.gate.marketsTitle'), body: t2('lend2.gate.marketsBody') },
          { title: t('lend.gate.notProtocolTitle'), body: t2('lend2.gate.notProtocolBody') },
        ],
      }}
      onClose={onClose}
    >
      <Tabs label={TITLE} tabs={TABS} open={tab} onOpen={setTab}>
        {tab === 'euler' ? (
          <WhenRead query={euler}>
            {(read) => <EulerTab {...read} pasted={pasted} onAdd={addVault} />}
          </WhenRead>
        ) : (
          <WhenRead query={curvance}>{(read) => <CurvanceTab {...read} />}</WhenRead>
        )}
      </Tabs>
    </LendScreen>
  )
}
