import { useCommonT } from '#app/i18n/common.ts'
import { BigButton } from '#app/ui/BigButton.tsx'
import { Footer } from '#app/ui/Footer.tsx'

interface TradeFooterProps {
  /** Left out where it can't be bought here. */
  onBuy: (() => void) | undefined
  /** These two rest without a function. */
  onSell: (() => void) | undefined
  onSend: (() => void) | undefined
}

export function TradeFooter({ onBuy, onSell, onSend }: TradeFooterProps) {
  const common = useCommonT()
  return (
    <Footer stays>
      {onBuy && <BigButton onClick={onBuy}>{common('act.buy')}</BigButton>}
      <div className="z-pair">
        <BigButton variant="ghost" disabled={!onSell} onClick={() => onSell?.()}>
          {common('act.sell')}
        </BigButton>
        <BigButton variant="ghost" disabled={!onSend} onClick={() => onSend?.()}>
          {common('act.send')}
        </BigButton>
      </div>
    </Footer>
  )
}
