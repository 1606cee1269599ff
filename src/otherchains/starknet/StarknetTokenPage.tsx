import { useQuery } from '@tanstack/react-query'

import { BigButton } from '#app/ui/BigButton.tsx'
import { CopyRow } from '#app/ui/CopyRow.tsx'
import { Facts } from '#app/ui/Facts.tsx'
import { GhostRows } from '#app/ui/GhostRows.tsx'
import { Notice } from '#app/ui/Notice.tsx'
import { Panel } from '#app/ui/Panel.tsx'
import { PanelBar } from '#app/ui/PanelBar.tsx'
import { Rows } from '#app/ui/Rows.tsx'
import { Section } from '#app/ui/Section.tsx'
import { WarningBox } from '#app/ui/WarningBox.tsx'
import { starknetExplorerContract } from '#chains/starknet/starknetExplorer.ts'
import {
  coreStarknetToken,
  isStrk,
  isVerifiedStarknetToken,
  type StarknetToken,
} from '#core/chains/starknet/starknetTokens.ts'
import { displayNumber } from '#lib/amounts/displayNumber.ts'
import { formatUsdPrice } from '#lib/format/usd.ts'
import { CoinBalance } from '#otherchains/parts/CoinBalance.tsx'
import { ExplorerLink } from '#otherchains/parts/ExplorerLink.tsx'
import { useChainPartsT } from '#otherchains/parts/texts.ts'
import { TradeFooter } from '#otherchains/parts/TradeFooter.tsx'
import { VerificationBadge } from '#otherchains/parts/VerificationBadge.tsx'
import { whyNoSend } from '#otherchains/parts/whyNoSend.ts'
import { times } from '#portfolio/core/times.ts'

import { StarknetMark } from './StarknetMark.tsx'
import { balanceQuery, priceQuery, scanQuery } from './starknetQueries.ts'
import type { TradeMode } from './StarknetTradeSheet.tsx'
import { useStarknetPanelT } from './texts.ts'

interface StarknetTokenPageProps {
  address: string
  token: StarknetToken
  tracked: boolean
  onTrack: (isTracked: boolean) => void
  onTrade: (mode: TradeMode) => void
  onSend: (raw: bigint) => void
  onBack: () => void
  onClose: () => void
}

export function StarknetTokenPage({
  address,
  token,
  tracked,
  onTrack,
  onTrade,
  onSend,
  onBack,
  onClose,
}: StarknetTokenPageProps) {
  const t = useStarknetPanelT()
  const parts = useChainPartsT()
  const { data: raw, isError } = useQuery(balanceQuery(address, token))
  const { data: price = null } = useQuery(priceQuery(token))
  const amount = raw === undefined ? null : displayNumber(raw, token.decimals)
  const isVerified = isVerifiedStarknetToken(token)
  return (
    <Panel label="Starknet" onClose={onBack}>
      <PanelBar
        mark={<StarknetMark token={token} size={44} />}
        title={token.symbol}
        note="Starknet"
        onBack={onBack}
        onClose={onClose}
      />
      <CoinBalance
        symbol={token.symbol}
        amount={amount}
        usd={isVerified && amount !== null ? times(amount, price) : null}
        silent={isError && 'Starknet'}
      />
      {!isVerified && <WarningBox>{t('unverifiedWarn')}</WarningBox>}
      <Facts
        pane
        facts={{
          [parts('tok.price')]: formatUsdPrice(price),
          [parts('tok.name')]: token.name,
          [parts('tok.status')]: <VerificationBadge verification={isVerified ? 'verified' : 'unverified'} />,
        }}
      />
      <Rows>
        <CopyRow label={t('contract')} value={token.address} code />
      </Rows>
      <SafetyChecks token={token} />
      <ExplorerLink href={starknetExplorerContract(token.address)} />
      {!coreStarknetToken(token.address) && (
        <BigButton variant="plain" onClick={() => onTrack(!tracked)}>
          {t(tracked ? 'remove' : 'add')}
        </BigButton>
      )}
      <TradeFooter
        network="starknet"
        onBuy={isStrk(token.address) ? undefined : () => onTrade('buy')}
        onSell={raw ? () => onTrade('sell') : undefined}
        onSend={raw ? () => onSend(raw) : undefined}
        missing={whyNoSend(token.symbol, raw ?? (isError ? null : undefined))}
      />
    </Panel>
  )
}

const HOLDS = { tone: 'good', icon: 'check' } as const
const FAILS = { tone: 'wait', icon: 'warn' } as const
const NO_VERDICT = { icon: 'minus' } as const

function SafetyChecks({ token }: { token: StarknetToken }) {
  const t = useStarknetPanelT()
  const { data: scan } = useQuery(scanQuery(token))
  return (
    <Section title={t('safety')}>
      <div className="z-group">
        {!scan && <GhostRows />}
        {scan?.checks.map(({ id, ok, detail }) => (
          <Notice key={id} {...(ok === null ? NO_VERDICT : ok ? HOLDS : FAILS)}>
            {detail}
          </Notice>
        ))}
      </div>
    </Section>
  )
}
