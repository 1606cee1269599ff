import { useEffect } from 'react'

import { usePanels } from '#app/navigation/usePanels.ts'
import { Row } from '#app/ui/Row.tsx'
import { Rows } from '#app/ui/Rows.tsx'
import { openTokenDetail } from '#portfolio/useTokenDetailStore.ts'

import { useBuyT } from './texts.ts'

/** Starknet's tokens are bought in its own panel. */
export function StarknetAddressCard({ address, opensAtOnce }: { address: string; opensAtOnce: boolean }) {
  const t = useBuyT()
  const hasPanel = usePanels().has('starknet')
  useEffect(() => {
    if (hasPanel && opensAtOnce) openTokenDetail(address, { buy: true })
  }, [hasPanel, opensAtOnce, address])
  return (
    <Rows>
      <Row
        icon="wallet"
        name={t('ca.detected')}
        {...(hasPanel && { go: t('ca.open'), onClick: () => openTokenDetail(address, { buy: true }) })}
      />
    </Rows>
  )
}
