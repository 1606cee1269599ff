import { More } from '#app/ui/More.tsx'
import { Row } from '#app/ui/Row.tsx'
import { Rows } from '#app/ui/Rows.tsx'
import { chainById } from '#core/chains/chains.ts'
import { formatPercent } from '#lib/format/percent.ts'

import { EARN_CHAINS, type EarnVault } from './core/earnRecords.ts'
import { useEarnT } from './texts.ts'

const earnChainLabel = (chainId: number) => chainById(EARN_CHAINS.get(chainId) ?? '')?.name ?? String(chainId)

export function TopVaults({ vaults }: { vaults: readonly EarnVault[] }) {
  const t = useEarnT()
  if (vaults.length === 0) return null
  return (
    <More title={t('earn.topVaults')}>
      <Rows>
        {vaults.slice(0, 6).map(({ name, chainId, apy }, at) => (
          <Row key={at} name={name} note={earnChainLabel(chainId)} value={formatPercent(apy)} />
        ))}
      </Rows>
    </More>
  )
}
