import { nameKind } from '#chains/names/nameKind.ts'
import { classifyAddress } from '#core/chains/addressClass.ts'
import { chainById } from '#core/chains/chains.ts'
import type { PortfolioRow } from '#portfolio/core/portfolio.ts'
import { holdingOf } from '#shell/wiring/holdingOf.ts'
import type { RoomWiring } from '#shell/wiring/RoomWiring.ts'

export const wiring: RoomWiring = {
  panels: {
    send: { load: () => import('#send/SendPanel.tsx').then((file) => file.SendPanel), early: true },
    receive: {
      load: () => import('#send/receive/ReceivePanel.tsx').then((file) => file.ReceivePanel),
      early: true,
    },
  },
  tools: {
    send: ({ to, token, amount }, rows) => ({
      view: 'send',
      args: {
        initial: holdingToSend(rows, token, to?.trim() ?? ''),
        initialTo: to?.trim(),
        initialAmount: amount,
      },
    }),
    receive: () => ({ view: 'receive' }),
  },
}

/** A coin on the recipient's kind of network goes before the same coin elsewhere. */
function holdingToSend(rows: readonly PortfolioRow[], symbol: string | undefined, to: string) {
  const kind = networkKindOf(to)
  const reachable = rows.filter(({ chainId }) => !kind || chainById(chainId)?.kind === kind)
  return holdingOf(reachable, symbol) ?? holdingOf(rows, symbol)
}

function networkKindOf(to: string): 'evm' | 'solana' | undefined {
  const name = nameKind(to)
  if (name) return name === 'ens' ? 'evm' : 'solana'
  const kind = classifyAddress(to)
  return kind === 'evm' || kind === 'solana' ? kind : undefined
}
