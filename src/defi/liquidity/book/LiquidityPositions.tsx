import { usePanels } from '#app/navigation/usePanels.ts'
import { useSettingsStore } from '#app/settings/settings.ts'
import { Row } from '#app/ui/Row.tsx'
import { Rows } from '#app/ui/Rows.tsx'
import { Section } from '#app/ui/Section.tsx'
import { Tag } from '#app/ui/Tag.tsx'
import { BIN_SCAN_WINDOW } from '#config/deployment/liquidity.ts'
import { useLiquidityT } from '#defi/liquidity/texts.ts'
import type { WalletAccount } from '#keyring/core/walletAccount.ts'
import { displayNumber } from '#lib/amounts/displayNumber.ts'

import { LbPoolMark } from './LbPoolMark.tsx'
import { pairName } from './lbReads.ts'
import { useLbPositions } from './useLbPositions.ts'

export function LiquidityPositions({
  account,
  hidden = false,
}: {
  account: WalletAccount
  hidden?: boolean
}) {
  const t = useLiquidityT()
  const { open } = usePanels()
  const isPrivate = useSettingsStore((settings) => settings.privacyMode)
  const { data: positions = [], isError } = useLbPositions(account, !isPrivate)
  if (isPrivate || positions.length === 0) return null
  const figure = (raw: bigint, decimals: number) =>
    hidden ? '•••' : displayNumber(raw, decimals).toLocaleString(undefined, { maximumFractionDigits: 4 })
  return (
    <Section title={t('liqPos.title')} aside={<span className="z-note">LFJ · Monad</span>}>
      <div className="z-group">
        <Rows>
          {positions.map(({ pool, bins, amountX, amountY, inRange }) => (
            <Row
              key={pool.address}
              mark={<LbPoolMark pool={pool} />}
              name={pairName(pool)}
              note={t(bins.length === 1 ? 'liqPos.line.one' : 'liqPos.line.other', {
                amountX: figure(amountX, pool.decimalsX),
                symbolX: pool.symbolX,
                amountY: figure(amountY, pool.decimalsY),
                symbolY: pool.symbolY,
                count: bins.length,
                step: pool.binStep,
              })}
              wholeNote
              value={
                <Tag tone={inRange ? 'good' : 'bad'}>
                  {t(inRange ? 'shared.inRange' : 'shared.outOfRange')}
                </Tag>
              }
              stale={isError}
              onClick={() => open('lfjlp', { initialPool: pool.address })}
            />
          ))}
        </Rows>
        <p className="z-note">{t('liqPos.footer', { window: BIN_SCAN_WINDOW })}</p>
      </div>
    </Section>
  )
}
