import type { Destination } from '#app/navigation/PanelArgs.ts'
import { nameKind } from '#chains/names/nameKind.ts'
import { classifyAddress } from '#core/chains/addressClass.ts'
import { chainById } from '#core/chains/chains.ts'
import { namedChain } from '#core/chains/namedChain.ts'
import type { PortfolioRow } from '#portfolio/core/portfolio.ts'
import { holdingOf } from '#shell/wiring/holdingOf.ts'
import type { Arrival, RoomWiring } from '#shell/wiring/RoomWiring.ts'

export const wiring: RoomWiring = {
  goesWithWallet: async (accounts) => (await import('#send/goesWithWallet.ts')).goesWithWallet(accounts),
  forgetAccount: async (account) => (await import('#chains/utxo/ownCoins.ts')).forgetOwnCoins(account),
  panels: {
    send: { load: () => import('#send/SendPanel.tsx').then((file) => file.SendPanel), early: true },
    nearsend: { load: () => import('#send/near/NearSendOverlay.tsx').then((file) => file.NearSendOverlay) },
    holdingsend: {
      load: () => import('#send/holding/HoldingSendPanel.tsx').then((file) => file.HoldingSendPanel),
    },
    pay: { load: () => import('#send/pay/panel/PayPanel.tsx').then((file) => file.PayPanel) },
    receive: {
      width: 'wide',
      load: () => import('#send/receive/ReceivePanel.tsx').then((file) => file.ReceivePanel),
      early: true,
    },
  },
  tools: {
    send: ({ to, token, amount, chain }, rows, { nearAddress }) =>
      (nearAddress && nearSend(to, token, amount)) ||
      evmSend(chain ? rowsOn(chain, rows) : rows, to?.trim(), token, amount),
    receive: ({ chain }) => ({ view: 'receive', args: { initialChain: chain } }),
    pay: ({ chain, to, amount, memo }) => ({
      view: 'pay',
      args: { mode: 'anyone', chain, to, amount, memo },
    }),
    pay_link: ({ amount, token, memo }) => ({ view: 'pay', args: { mode: 'link', amount, token, memo } }),
  },
  links: [payLink],
  services: [
    { load: () => import('#send/followPayments.ts').then((file) => file.followPayments) },
    {
      load: () => import('#app/contacts/useKnownAddresses.ts').then((file) => file.prepareKnownAddresses),
    },
  ],
}

/** `#pay=…`, from the pay page. It can hold a secret, so it leaves the address even when it can't be read. */
async function payLink(address: URL): Promise<Arrival | undefined> {
  if (!address.hash.startsWith('#pay=')) return undefined
  const text = address.hash.slice('#pay='.length)
  address.hash = ''
  const payload = (await import('#send/pay/page/takePayLink.ts')).takePayLink(text)
  return payload ? { view: 'pay', args: { payload }, tab: 'wallet' } : undefined
}

/** The sheet sends NEAR itself, so an amount of any other coin stays behind: 20 USDC are not 20 NEAR. */
function nearSend(to = '', token = '', amount?: string): Destination | undefined {
  const [recipient, symbol] = [to.trim().toLowerCase(), token.trim().toUpperCase()]
  if (symbol !== 'NEAR' && !/\.near$|^[0-9a-f]{64}$/.test(recipient)) return undefined
  const initialAmount = symbol === '' || symbol === 'NEAR' ? amount : undefined
  return { view: 'nearsend', args: { initialTo: recipient || undefined, initialAmount } }
}

/** An amount counts its own coin: 5 PEPE, which aren't held, are not 5 of the next coin. */
function evmSend(rows: readonly PortfolioRow[], to = '', token = '', amount?: string): Destination {
  const initial = holdingToSend(rows, token, to)
  const initialAmount = initial || !token.trim() ? amount : undefined
  return { view: 'send', args: { initial, initialTo: to || undefined, initialAmount } }
}

/** An exchange that waits for USDC on Base never sees those on Monad. */
function rowsOn(chain: string, rows: readonly PortfolioRow[]): readonly PortfolioRow[] {
  const wanted = namedChain(chain)?.id
  return rows.filter(({ chainId }) => chainId === wanted)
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
