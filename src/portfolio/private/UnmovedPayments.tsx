import { usePanels } from '#app/navigation/usePanels.ts'
import { Row } from '#app/ui/Row.tsx'
import { Rows } from '#app/ui/Rows.tsx'
import { Section } from '#app/ui/Section.tsx'
import { formatCoinAmount } from '#lib/format/amount.ts'
import type { CoinSum, PrivateSplit } from '#portfolio/core/splitPrivateHoldings.ts'

import { MASK_TEXT } from './HiddenBalanceRows.tsx'
import { usePrivateT } from './texts.ts'

/** For an account without other private coins, as one that was imported by its key. */
export function UnmovedSection({
  split: { unmoved },
  paused,
  hidden = false,
}: {
  split: PrivateSplit
  paused: boolean
  hidden?: boolean
}) {
  const t = usePrivateT()
  if (paused || unmoved.length === 0) return null
  return (
    <Section title={t('pbc.header')}>
      <Rows>
        <UnmovedPayments coins={unmoved} hidden={hidden} />
      </Rows>
    </Section>
  )
}

/** Nothing moves by itself: whoever looks at the address that it goes to sees the payment there. */
export function UnmovedPayments({ coins, hidden }: { coins: readonly CoinSum[]; hidden: boolean }) {
  const t = usePrivateT()
  const { open, has } = usePanels()
  if (coins.length === 0) return null
  return (
    <Row
      icon="ghost"
      name={t('pbc.unmoved')}
      note={coins
        .map(({ symbol, amount }) => `${hidden ? MASK_TEXT : formatCoinAmount(amount)} ${symbol}`)
        .join(' + ')}
      {...(has('privatereceive') && {
        go: t('pbc.move'),
        onClick: () => open('privatereceive', { moves: true }),
      })}
    />
  )
}
