import { useState } from 'react'

import { humanizeError } from '#app/i18n/humanizeError.ts'
import { Facts } from '#app/ui/Facts.tsx'
import { Notice } from '#app/ui/Notice.tsx'
import { Panel } from '#app/ui/Panel.tsx'
import { PanelBar } from '#app/ui/PanelBar.tsx'
import { WarningBox } from '#app/ui/WarningBox.tsx'
import { algorandSpendable } from '#chains/algorand/algorandAccount.ts'
import { ALGORAND_USDC_ID } from '#chains/algorand/algorandAssets.ts'
import { algorandExplorerAccount, algorandExplorerAsset } from '#chains/algorand/algorandClient.ts'
import { algorandAddressOf } from '#chains/algorandType.ts'
import { displayNumber } from '#lib/amounts/displayNumber.ts'
import { shortAddress } from '#lib/format/address.ts'
import { formatUsdPrice } from '#lib/format/usd.ts'
import { CoinBalance } from '#otherchains/parts/CoinBalance.tsx'
import { ExplorerLink } from '#otherchains/parts/ExplorerLink.tsx'
import { useChainPartsT } from '#otherchains/parts/texts.ts'
import { TradeFooter } from '#otherchains/parts/TradeFooter.tsx'
import { VerificationBadge } from '#otherchains/parts/VerificationBadge.tsx'
import { whyNoSend } from '#otherchains/parts/whyNoSend.ts'
import { times } from '#portfolio/core/times.ts'

import { AlgoMark } from './AlgoMark.tsx'
import type { AlgorandOwner } from './AlgorandOwner.ts'
import { useAlgoPrice, useAlgorandHoldings, useAlgoToken } from './algorandQueries.ts'
import { AlgorandTask, type Task } from './AlgorandTask.tsx'
import { OptInButton } from './OptInButton.tsx'
import { RiskBox } from './RiskBox.tsx'
import { useAlgorandT } from './texts.ts'

export function AlgorandTokenDetail({
  assetId,
  onClose,
  ...owner
}: AlgorandOwner & { assetId: bigint; onClose: () => void }) {
  const t = useAlgorandT()
  const parts = useChainPartsT()
  const address = algorandAddressOf(owner.account, owner.accountType)
  const holdings = useAlgorandHoldings(address)
  const { token, isKnown, error, risk, usd } = useAlgoToken(assetId)
  const algoPrice = useAlgoPrice(owner.account)
  const [task, setTask] = useState<Task>()
  if (task) return <AlgorandTask {...owner} task={task} onClose={() => setTask(undefined)} />

  const isAlgo = assetId === 0n
  const own = holdings.data?.account
  const rekeyedTo = own?.authAddr
  const held = isAlgo ? own : own?.holdings.find((one) => one.assetId === assetId)
  const raw = held?.amount ?? 0n
  const maxRaw = own && isAlgo ? algorandSpendable(own, 0n) : raw
  const amount = own && isKnown ? displayNumber(raw, token.decimals) : null
  const price = isAlgo ? algoPrice : usd
  const other = isAlgo ? ALGORAND_USDC_ID : 0n
  return (
    <Panel label={token.symbol} onClose={onClose}>
      <PanelBar
        mark={<AlgoMark token={token} size={44} />}
        title={token.symbol}
        note={`${isAlgo ? t('tok.native') : t('tok.id', { id: String(assetId) })} · ${t(`type.${owner.accountType}`)}`}
        onClose={onClose}
      />
      <CoinBalance
        symbol={token.symbol}
        amount={amount}
        usd={amount === null ? null : times(amount, price)}
        silent={holdings.isError && 'Algorand'}
      />
      {error && <Notice tone="bad">{humanizeError(error)}</Notice>}
      <Facts
        pane
        facts={{
          [parts('tok.price')]: formatUsdPrice(price),
          [parts('tok.name')]: !isAlgo && token.name !== '' && token.name,
          [parts('tok.status')]: !isAlgo && <VerificationBadge verification={token.verification} />,
        }}
      />
      {risk && <RiskBox risk={risk} />}
      {rekeyedTo && <WarningBox tone="bad">{t('rekeyed', { addr: shortAddress(rekeyedTo) })}</WarningBox>}
      {own && !rekeyedTo && !held && isKnown && (
        <>
          <Notice icon="info">{t('tok.notOptedIn')}</Notice>
          <OptInButton {...owner} token={token} own={own} />
        </>
      )}
      <ExplorerLink href={isAlgo ? algorandExplorerAccount(address) : algorandExplorerAsset(assetId)} />
      {!rekeyedTo && (
        <TradeFooter
          network="algorand"
          onBuy={() => setTask({ is: 'swap', from: other, to: assetId })}
          onSell={raw ? () => setTask({ is: 'swap', from: assetId, to: other }) : undefined}
          onSend={maxRaw && isKnown ? () => setTask({ is: 'send', token, maxRaw }) : undefined}
          missing={whyNoSend(token.symbol, own ? maxRaw : holdings.isError ? null : undefined)}
        />
      )}
    </Panel>
  )
}
