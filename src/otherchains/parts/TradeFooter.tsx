import { useCommonT } from '#app/i18n/common.ts'
import { BigButton } from '#app/ui/BigButton.tsx'
import { Footer } from '#app/ui/Footer.tsx'
import { canSwapWithin } from '#config/deployment/canSwapWithin.ts'

interface TradeFooterProps {
  network: 'algorand' | 'starknet'
  /** Left out where it can't be bought here. */
  onBuy: (() => void) | undefined
  /** These two rest without a function. */
  onSell: (() => void) | undefined
  onSend: (() => void) | undefined
  /** Why they rest. */
  missing: string | undefined
}

export function TradeFooter({ network, onBuy, onSell, onSend, missing }: TradeFooterProps) {
  const common = useCommonT()
  const canSwap = canSwapWithin(network)
  return (
    <Footer stays>
      {canSwap && onBuy && <BigButton onClick={onBuy}>{common('act.buy')}</BigButton>}
      <div className="z-pair">
        {canSwap && (
          <BigButton variant="ghost" disabled={!onSell} onClick={() => onSell?.()}>
            {common('act.sell')}
          </BigButton>
        )}
        <BigButton variant="ghost" disabled={!onSend} onClick={() => onSend?.()}>
          {common('act.send')}
        </BigButton>
      </div>
      {missing && <p className="z-note z-center">{missing}</p>}
    </Footer>
  )
}
