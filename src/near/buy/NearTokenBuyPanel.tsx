import { BuySheet } from './screen/BuySheet.tsx'
import { FinishView } from './screen/FinishView.tsx'
import type { BuyProps } from './screen/useBuyForm.ts'
import { useFinishBuy } from './screen/useFinishBuy.ts'

export function NearTokenBuyPanel(props: BuyProps) {
  const finishing = useFinishBuy(props.account)
  if (finishing.record)
    return <FinishView record={finishing.record} finishing={finishing} onClose={props.onClose} />
  return <BuySheet {...props} tokenId={props.tokenId.trim().toLowerCase()} onFinish={finishing.finish} />
}
