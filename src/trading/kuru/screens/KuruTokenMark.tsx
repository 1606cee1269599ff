import { KURU2_CHAIN } from '#portfolio/kuru/core/kuru2Markets.ts'
import type { SideToken } from '#portfolio/kuru/core/kuru2Units.ts'
import { TokenMark } from '#portfolio/TokenMark.tsx'
import { walletToken } from '#trading/kuru/walletBalanceRaw.ts'

export function KuruTokenMark({ token, symbol }: SideToken) {
  return <TokenMark chainId={KURU2_CHAIN} address={walletToken(token)} symbol={symbol} badge={false} />
}
