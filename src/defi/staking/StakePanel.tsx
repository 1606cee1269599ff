import { useState } from 'react'

import { usePanelName } from '#app/guide/features/panelNames.ts'
import { useCommonT } from '#app/i18n/common.ts'
import { renderRichText } from '#app/i18n/renderRichText.tsx'
import type { PanelProps } from '#app/navigation/PanelArgs.ts'
import { Panel } from '#app/ui/Panel.tsx'
import { PanelBar } from '#app/ui/PanelBar.tsx'
import { Row } from '#app/ui/Row.tsx'
import { Rows } from '#app/ui/Rows.tsx'
import { Tag } from '#app/ui/Tag.tsx'
import { useCoinAmount } from '#app/ui/useCoinAmount.ts'
import type { Portfolio } from '#portfolio/core/portfolio.ts'
import { TokenMark } from '#portfolio/TokenMark.tsx'

import { coinOf, STAKE_OPTIONS, type StakeOption } from './core/stakeOptions.ts'
import { StakeForm } from './StakeForm.tsx'
import { statedApy } from './statedApy.ts'
import { useStakeT } from './texts.ts'
import { useStakeYields } from './useStakeYields.ts'

export function StakePanel({
  initialAsset,
  initialAmount,
  ...panel
}: PanelProps<'stake'> & { portfolio: Portfolio | undefined }) {
  const t = useStakeT()
  const title = usePanelName()('stake')
  const common = useCommonT()
  const [chosen, choose] = useState<StakeOption>()
  const [text, setText] = useCoinAmount(chosen?.fromSymbol, { amount: initialAmount, token: initialAsset })
  const measuredApy = useStakeYields()
  const apyOf = (option: StakeOption) => measuredApy(option) ?? statedApy(option)
  if (chosen)
    return (
      <StakeForm
        {...panel}
        option={chosen}
        apy={apyOf(chosen)}
        text={text}
        onText={setText}
        onBack={() => choose(undefined)}
      />
    )
  return (
    <Panel label={title} onClose={panel.onClose}>
      <PanelBar title={title} onClose={panel.onClose} />
      <div className="z-group">
        <p className="z-text">{t('stake.intro')}</p>
        <Rows>
          {STAKE_OPTIONS.map((option) => (
            <Row
              key={option.lstSymbol}
              mark={<TokenMark {...coinOf(option)} />}
              name={t('stake.optionTitle', { from: option.fromSymbol, lst: option.lstSymbol })}
              note={`${option.provider} · ${option.network}`}
              wholeNote
              value={apyOf(option)}
              under={t(measuredApy(option) ? 'stake.measured' : 'stake.yearly')}
              onClick={() => choose(option)}
            />
          ))}
          <Row
            mark={<TokenMark chainId="stable" address="native" symbol="USDT0" />}
            name={t('stake.optionTitle', { from: 'USDT0', lst: 'gUSDT' })}
            note={t('stake.pendingSub')}
            value={<Tag>{common('common.soon')}</Tag>}
          />
        </Rows>
        <p className="z-note">{renderRichText(t('stake.footnote'), { m: (words) => <b>{words}</b> })}</p>
      </div>
    </Panel>
  )
}
