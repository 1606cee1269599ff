import type { PanelProps } from '#app/navigation/PanelArgs.ts'
import { usePanels } from '#app/navigation/usePanels.ts'
import { prefillForRow } from '#orders/orderPrefill.ts'
import { currentRow } from '#portfolio/core/currentRow.ts'
import { type TokenAction, TokenDetail } from '#portfolio/token/TokenDetail.tsx'
import { usePortfolio } from '#portfolio/usePortfolio.ts'

const PANEL_OF = {
  buy: 'buyca',
  swap: 'swap',
  send: 'send',
  sell: 'sell',
  private: 'privacy',
  protect: 'orders',
} as const satisfies Record<TokenAction, string>

export function TokenPanel({ row: opened, account, onClose }: PanelProps<'token'>) {
  const { open, has } = usePanels()
  // Balances and prices move on while the page is open.
  const row = currentRow(usePortfolio(account).data, opened)
  const act = (action: TokenAction) => {
    if (action === 'protect') open('orders', { initial: prefillForRow(row) })
    else if (action === 'private')
      open('privacy', { initialFrom: { chainId: row.chainId, address: row.token.address } })
    else open(PANEL_OF[action], { initial: row })
  }
  return (
    <TokenDetail
      row={row}
      account={account}
      can={(action) => has(PANEL_OF[action])}
      onAction={act}
      onClose={onClose}
    />
  )
}
