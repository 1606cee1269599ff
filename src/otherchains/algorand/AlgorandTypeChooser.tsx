import { LinkButton } from '#app/ui/LinkButton.tsx'
import { Notice } from '#app/ui/Notice.tsx'
import { RadioRows } from '#app/ui/RadioRows.tsx'
import { ALGO } from '#chains/algorand/algorandAccount.ts'
import { otherAlgorandType, setAlgorandType } from '#chains/algorandType.ts'
import { sumOf } from '#otherchains/parts/sumOf.ts'

import type { AlgorandOwner } from './AlgorandOwner.ts'
import { useAlgorandHoldings } from './algorandQueries.ts'
import { useAlgorandT } from './texts.ts'

const TYPES = ['pera', 'classic'] as const

/** Says so when the address that isn't chosen holds something. */
export function AlgorandTypeChooser({ account, accountType }: AlgorandOwner) {
  const t = useAlgorandT()
  const held = {
    pera: useAlgorandHoldings(account.algorandAddress).data,
    classic: useAlgorandHoldings(account.algorandClassicAddress).data,
  }
  if (!account.algorandAddress || !account.algorandClassicAddress) return null
  const otherType = otherAlgorandType(accountType)
  const other = held[otherType]
  return (
    <>
      <RadioRows
        label={t('type.label')}
        rows={TYPES.map((id) => ({
          id,
          name: t(`type.${id}`),
          value: held[id] ? sumOf(held[id].account.amount, ALGO) : '—',
        }))}
        chosen={accountType}
        onChoose={(type) => setAlgorandType(account.id, type)}
      />
      {other && (other.account.amount > 0n || other.assets.length > 0) && (
        <Notice icon="info">
          {t(`type.otherHas.${otherType}`, { sum: sumOf(other.account.amount, ALGO) })}{' '}
          <LinkButton onClick={() => setAlgorandType(account.id, otherType)}>{t('type.switch')}</LinkButton>
        </Notice>
      )}
    </>
  )
}
