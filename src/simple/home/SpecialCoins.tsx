import { useSettingsStore } from '#app/settings/settings.ts'
import { Row } from '#app/ui/Row.tsx'
import { Rows } from '#app/ui/Rows.tsx'
import { Section } from '#app/ui/Section.tsx'
import { TokenIcon } from '#app/ui/TokenIcon.tsx'
import { formatAmount } from '#lib/format/amount.ts'
import { formatUsd } from '#lib/format/usd.ts'
import { isNativeCoin } from '#portfolio/core/holdingKey.ts'
import { PrivateCoins, PrivateTotal } from '#portfolio/private/PrivateCoins.tsx'
import { usePrivateT } from '#portfolio/private/texts.ts'
import type { SimpleBridge } from '#simple/bridge.ts'
import { useSimpleT } from '#simple/texts.ts'

import { Sum } from './MoneySections.tsx'

/** The coins with a section of their own: the private ones, and Quantus. */
export function SpecialCoins({
  bridge: { external, has, open },
  hidden,
}: {
  bridge: SimpleBridge
  hidden: boolean
}) {
  const t = useSimpleT()
  const privateT = usePrivateT()
  const paused = useSettingsStore((settings) => settings.privacyMode)
  const shown = { split: external, paused, hidden }
  const qtc = external.publicRows.find((holding) => isNativeCoin(holding, 'QTC'))
  return (
    <>
      <Section title={privateT('pbc.header')} aside={<PrivateTotal {...shown} />}>
        {paused && <p className="z-note">{privateT('pbc.pausedNote')}</p>}
        <PrivateCoins {...shown} />
      </Section>
      <Section title={t('sec.postQuantum')} aside={<Sum usd={qtc?.usd ?? 0} hidden={hidden} />}>
        <Rows>
          <Row
            mark={<TokenIcon symbol="QTC" chainId="quantus" />}
            name="Quantus"
            note={`${t('quantus.note')} ${qtc?.stale ? privateT('pbc.lastKnown') : ''}`}
            value={formatUsd(qtc?.usd)}
            under={`${formatAmount(qtc?.amount, 6)} QTC`}
            stale={qtc?.staleSince !== undefined}
            hidden={hidden}
            onClick={has('quantus') ? () => open('quantus') : undefined}
          />
        </Rows>
      </Section>
    </>
  )
}
