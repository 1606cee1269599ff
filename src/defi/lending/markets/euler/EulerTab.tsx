import { Rows } from '#app/ui/Rows.tsx'
import type { EulerMarketEntry } from '#config/deployment/lending.ts'
import { HealthBar } from '#defi/lending/markets/screens/HealthBar.tsx'
import { useLend2T } from '#defi/lending/markets/screens/lend2Texts.ts'
import { ListHead } from '#defi/lending/markets/screens/ListHead.tsx'
import { PasteVault } from '#defi/lending/markets/screens/PasteVault.tsx'
import { UnreadNotice } from '#defi/lending/markets/screens/UnreadNotice.tsx'
import { useOpenRow } from '#defi/lending/markets/screens/useOpenRow.ts'

import { type EulerMarket, resolveEulerVault } from './eulerMarkets.ts'
import { EulerVaultRow } from './EulerVaultRow.tsx'
import type { EulerAccountState, EulerController } from './readEulerAccount.ts'

const sizeOf = ({ vault }: EulerMarket) => vault.totalAssets * (vault.price ?? 0)

export function EulerTab({
  markets,
  state,
  pasted,
  onAdd,
}: {
  markets: readonly EulerMarket[]
  state: EulerAccountState
  pasted: readonly EulerMarketEntry[]
  onAdd: (entry: EulerMarketEntry) => void
}) {
  const t2 = useLend2T()
  const fold = useOpenRow()
  const rows = markets
    .toSorted((one, other) => sizeOf(other) - sizeOf(one))
    .map((market) => {
      const key = market.borrowVault
      const position = state.positions.get(key)
      return (
        position && (
          <EulerVaultRow key={key} market={market} position={position} state={state} fold={fold(key)} />
        )
      )
    })
  return (
    <>
      {state.controller && <EulerHealthBar {...state.controller} />}
      {[...state.positions.values()].some(({ unread }) => unread) && <UnreadNotice />}
      <ListHead figures={t2('lend2.apyHeader')}>{t2('lend2.euler.header')}</ListHead>
      {rows.length > 0 ? <Rows>{rows}</Rows> : <p className="z-note">{t2('lend2.euler.none')}</p>}
      <PasteVault
        note={t2('lend2.euler.pasteNote')}
        resolve={resolveEulerVault}
        isListed={({ curated, borrowVault }) =>
          curated || pasted.some((one) => one.borrowVault === borrowVault)
        }
        onAdd={onAdd}
      />
    </>
  )
}

function EulerHealthBar({ address, vault, health }: EulerController) {
  const t2 = useLend2T()
  if (!vault || !health) return <HealthBar loan={undefined} extra={t2('lend2.euler.healthUnknown')} />
  const { healthFactor: hf, collateralLiq: collateral, liability: debt, headroom } = health
  const unit = vault.uoaLabel
  const values = { vault: vault.symbol || `${address.slice(0, 10)}…`, unit }
  return (
    <HealthBar
      loan={{ hf, collateral, debt, headroom }}
      unit={unit}
      extra={t2(unit === 'USD' ? 'lend2.euler.extra' : 'lend2.euler.extraUnit', values)}
    />
  )
}
