import { useEffect, useState } from 'react'

import { Notice } from '#app/ui/Notice.tsx'
import { Pane } from '#app/ui/Pane.tsx'
import { WarningBox } from '#app/ui/WarningBox.tsx'
import { formatCapUsd } from '#guard/core/formatCapUsd.ts'
import type { SiteCheck } from '#guard/pipeline/siteCheck.ts'
import { addressText } from '#guard/requests/lineValues.ts'
import type { SiteRequest } from '#guard/requests/siteRequest.ts'
import { tokenAmountText } from '#guard/simulation/core/tokenAmountText.ts'
import { siteFee } from '#guard/simulation/siteFee.ts'
import { type Moved, usdOf } from '#guard/simulation/valuation.ts'
import { shortAddress } from '#lib/format/address.ts'
import { formatUsd } from '#lib/format/usd.ts'
import { curatedToken } from '#portfolio/core/bundledTokens.ts'

import { SiteFacts } from './SiteFacts.tsx'
import { useDappT } from './texts.ts'

export function SimulatedChanges({ check: { input, evm, valuation } }: { check: SiteCheck }) {
  const t = useDappT()
  if (!evm) return null
  if (evm.status === 'unavailable')
    return <WarningBox>{t('guard.simUnavailable', { reason: evm.reason })}</WarningBox>
  const { status, revert, nfts, approvals, isMeasured } = evm.preview
  if (status === 'reverted')
    return (
      <WarningBox tone="bad">
        {revert ? t('guard.wouldFail', { revert }) : t('guard.wouldFailPlain')}
      </WarningBox>
    )

  const coinName = (contract: string) =>
    curatedToken(input.chain?.id ?? '', contract)?.symbol ??
    t('guard.tokenAt', { contract: shortAddress(contract) })
  const moved = (out: boolean, text: string) => <b className={out ? 'z-bad' : 'z-good'}>{text}</b>
  const nftName = (id: string) =>
    id === 'batch' ? t('guard.nftBatch') : `#${id.length > 10 ? `${id.slice(0, 8)}…` : id}`
  const facts = [
    ...(valuation?.lines ?? []).map(({ amountText, out, usd, verified }) => ({
      label: moved(out, amountText),
      value:
        (usd === null ? t('guard.noPrice') : formatCapUsd(usd)) +
        (verified ? '' : ` · ${t('shared.unverified')}`),
    })),
    ...nfts.map(({ out, tokenId, contract }) => ({
      label: moved(out, `${out ? '−' : '+'} NFT ${nftName(tokenId)}`),
      value: shortAddress(contract),
    })),
  ]
  const isMeasurable = valuation?.outUsd !== null
  return (
    <Pane>
      <h2 className="z-name z-site__title">
        {t(isMeasurable ? 'guard.changesTitle' : 'guard.previewTitle')}
      </h2>
      {facts.length > 0 && <SiteFacts facts={facts} />}
      {facts.length === 0 && isMeasurable && (
        <p className="z-note">{t(isMeasured ? 'guard.noCoins' : 'guard.noChanges')}</p>
      )}
      {isMeasured && <p className="z-note">{t('guard.measured')}</p>}
      <NetworkFee request={input} />
      {approvals.map(({ kind, unlimited, spender, contract }, at) => (
        <Notice key={at} tone="bad">
          {t(`guard.approval${kind === 'operator' ? 'Operator' : unlimited ? 'Unlimited' : 'Limited'}`, {
            spender: addressText(spender),
            contract: shortAddress(contract),
            coin: coinName(contract),
          })}
        </Notice>
      ))}
    </Pane>
  )
}

/** Its line is there from the start, so that nothing below it moves. */
function NetworkFee({ request }: { request: SiteRequest }) {
  const t = useDappT()
  const [fee, setFee] = useState<Moved>()
  useEffect(() => {
    let isWanted = true
    siteFee(request).then(
      (found) => isWanted && setFee(found),
      () => undefined,
    )
    return () => {
      isWanted = false
    }
  }, [request])
  return <SiteFacts facts={[{ label: t('guard.fee'), value: fee ? feeText(fee) : '—' }]} />
}

function feeText({ facts, amount }: Moved): string {
  const usd = usdOf(facts, amount)
  return usd === null ? `${tokenAmountText(amount, facts.decimals ?? 18)} ${facts.symbol}` : formatUsd(usd)
}
