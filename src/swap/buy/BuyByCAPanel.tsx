/*
 * Leads from a token address to a purchase, one step at a time. `startOf` turns the panel's props
 * into the first step, `useBuySteps` holds the current one, and the panel draws whatever `step.at`
 * names. Payment, multi-buy and the NEAR panel replace the whole panel; the other steps are drawn
 * inside it, under the same bar. Steps carry their own data, such as the token and its scan, so
 * going back means passing an earlier step to `go`.
 */
import { createElement, useState } from 'react'

import { usePanelName } from '#app/guide/features/panelNames.ts'
import type { PanelProps } from '#app/navigation/PanelArgs.ts'
import { useSlot } from '#app/navigation/useSlot.ts'
import { BigButton } from '#app/ui/BigButton.tsx'
import { Footer } from '#app/ui/Footer.tsx'
import { GhostRows } from '#app/ui/GhostRows.tsx'
import { Notice } from '#app/ui/Notice.tsx'
import { Panel } from '#app/ui/Panel.tsx'
import { PanelBar } from '#app/ui/PanelBar.tsx'
import { Row } from '#app/ui/Row.tsx'
import { Rows } from '#app/ui/Rows.tsx'
import { classifyAddress } from '#core/chains/addressClass.ts'
import { formatAmount } from '#lib/format/amount.ts'
import type { Portfolio } from '#portfolio/core/portfolio.ts'
import { useOpenKuru } from '#portfolio/kuru/useOpenKuru.ts'
import { TokenScanCard } from '#portfolio/scan/TokenScanCard.tsx'
import type { TokenHit } from '#portfolio/search/core/tokenSearchResult.ts'
import { FoundMark } from '#portfolio/search/FoundMark.tsx'

import { TradeOpening } from '#swap/review/TradeOpening.tsx'

import { FindStep } from './FindStep.tsx'
import { MultiBuyStep } from './MultiBuyStep.tsx'
import { heldRows } from './payment.ts'
import { PayStep } from './PayStep.tsx'
import { useBuyT } from './texts.ts'
import { type BuyStep, coinOf, useBuySteps } from './useBuySteps.ts'

type BuyProps = PanelProps<'buyca'> & { portfolio: Portfolio | undefined }

export function BuyByCAPanel(props: BuyProps) {
  const { account, portfolio, initialPay, initialAmount, why, onClose } = props
  const t = useBuyT()
  const title = usePanelName()('buyca')
  const NearTokenBuyPanel = useSlot('NearTokenBuyPanel')
  const start = startOf(props)
  // `start` is worked out on each render, but the text takes only its first value; after that it
  // belongs to the person typing.
  const [text, setText] = useState(start.address)
  // What was tapped in a list opens as a picked search result does.
  const isGiven = start.step.at === 'input' && classifyAddress(start.address) !== 'unknown'
  // With a readable address given, the hook gets `start` as well, and the bar below shows no way
  // back, since the person never typed anything to return to.
  const { step, go, openToken, resolve } = useBuySteps(start.step, isGiven ? start : undefined)
  const back = () => go({ at: 'input' })
  const prefill = { account, initialPay, initialAmount }

  // Back leads to the scan if the purchase came from there, because `ScanStep` puts its own step
  // into `scan`. Otherwise it leads to the input.
  if (step.at === 'pay')
    return (
      <PayStep
        {...prefill}
        why={why}
        initialSlippageBps={props.slippageBps}
        portfolio={portfolio}
        token={step.token}
        onBack={() => go(step.scan ?? { at: 'input' })}
        onClose={onClose}
      />
    )
  // A multi step is the scan step with another `at`, so changing it back shows the same scan
  // without running it again.
  if (step.at === 'multi')
    return <MultiBuyStep token={step.token} onBack={() => go({ ...step, at: 'scan' })} onClose={onClose} />
  // If the slot is empty, this falls through to the notice at the end of the panel. Closing shuts
  // everything only when the panel was opened on a NEAR token; otherwise it returns to the input.
  if (step.at === 'near' && NearTokenBuyPanel)
    return createElement(NearTokenBuyPanel, {
      ...prefill,
      tokenId: step.tokenId,
      onClose: start.step.at === 'near' ? onClose : back,
    })

  // Going back to a bare input step also clears the `problem` that belonged to the old text.
  const type = (typed: string) => {
    setText(typed)
    back()
  }
  // The network that the panel was opened with belongs to that address only.
  const chainId = text.trim() === start.address ? start.chainId : undefined
  return (
    <Panel label={title} onClose={onClose}>
      <PanelBar
        title={title}
        small={step.at !== 'input'}
        onBack={step.at === 'input' || isGiven ? undefined : back}
        onClose={onClose}
      />
      <TradeOpening account={account} why={why} />
      {step.at === 'input' && (
        <FindStep
          accountId={account.id}
          held={heldRows(portfolio)}
          text={text}
          initialChainId={chainId}
          problem={step.problem}
          onText={type}
          onToken={(token) => openToken(token, false)}
          onAddress={(skipScan) => resolve(text.trim(), chainId, skipScan)}
        />
      )}
      {(step.at === 'resolving' || step.at === 'scanning') && (
        <div className="z-group">
          <p className="z-text">{t(`buy.${step.at}`)}</p>
          <GhostRows />
        </div>
      )}
      {step.at === 'pick-chain' && (
        <PickChain candidates={step.candidates} onPick={(token) => openToken(token, step.skipScan)} />
      )}
      {step.at === 'scan' && <ScanStep step={step} go={go} />}
      {step.at === 'near' && <Notice tone="bad">{t('buy.err.near')}</Notice>}
    </Panel>
  )
}

/**
 * Chooses the first step. An address on `near` opens the NEAR panel, any other address fills the
 * input, and `native` with a chain goes straight to payment: `native` on `near` gives
 * `coinOf('near')`, not the NEAR panel. `native` without a chain leaves an empty input.
 */
function startOf({ initial, initialAddress, initialChainId }: BuyProps): {
  address: string
  chainId?: string | undefined
  step: BuyStep
} {
  // `initialAddress` wins over the token in `initial` whenever it is defined, and then only
  // `initialChainId` counts as its network.
  const given =
    initialAddress === undefined
      ? initial?.token
      : { address: initialAddress.trim(), chainId: initialChainId }
  const { address = '', chainId } = given ?? {}
  if (chainId === 'near' && address !== 'native') return { address, step: { at: 'near', tokenId: address } }
  if (address !== 'native') return { address, chainId, step: { at: 'input' } }
  // A network's own coin has no address to look up, and nothing to scan.
  return { address: '', step: chainId ? { at: 'pay', token: coinOf(chainId) } : { at: 'input' } }
}

/**
 * Asks which network is meant when an address was found on several. Rows are keyed by `chainId`,
 * so the candidates must hold at most one token for each network. The panel passes the step's
 * `skipScan` on with the pick, so that choice outlasts the question.
 */
function PickChain({
  candidates,
  onPick,
}: {
  candidates: readonly TokenHit[]
  onPick: (token: TokenHit) => void
}) {
  const t = useBuyT()
  return (
    <div className="z-group">
      <p className="z-text">{t('buy.pickChain')}</p>
      <Rows>
        {candidates.map((token) => (
          <Row
            key={token.chainId}
            mark={<FoundMark token={token} />}
            name={token.symbol}
            note={`${t('buy.onChain', { chain: token.chainName })} · ${t('buy.liq', { amount: formatAmount(token.liquidityUsd, 0) })}`}
            go
            onClick={() => onPick(token)}
          />
        ))}
      </Rows>
    </div>
  )
}

/**
 * Shows the scan and the ways to go on from it. Buying hands over the whole step as `scan`, which
 * is what lets the payment step come back here. Multi-buy is offered only for tokens with neither
 * `pumpFun` nor `nadFun` set.
 */
function ScanStep({ step, go }: { step: Extract<BuyStep, { at: 'scan' }>; go: (step: BuyStep) => void }) {
  const t = useBuyT()
  const { token, scan } = step
  // The result is either a function that opens the book or nothing, and without one the limit
  // button is left out.
  const openBook = useOpenKuru()(token)
  return (
    <>
      <div className="z-group">
        <TokenScanCard scan={scan} token={token} />
      </div>
      <Footer stays>
        <BigButton onClick={() => go({ at: 'pay', token, scan: step })}>
          {t('buy.buySymbol', token)}
        </BigButton>
        {openBook && (
          <BigButton variant="ghost" onClick={openBook}>
            {t('buy.kuruLimit')}
          </BigButton>
        )}
        {!token.pumpFun && !token.nadFun && (
          <BigButton variant="plain" onClick={() => go({ ...step, at: 'multi' })}>
            {t('buy.multi')}
          </BigButton>
        )}
      </Footer>
    </>
  )
}
