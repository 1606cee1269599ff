import type { EvmChain } from '#world/evm/chain.ts'
import type { EvmHistory, EvmTransaction, Payout, TokenTransfer } from '#world/evm/history.ts'
import type { Service } from '#world/service.ts'
import { explorerPages } from './pages.ts'

/** /x/blockscout/<network>: the explorer that many networks run, with its API and its pages. */
export function blockscout(networks: ReadonlyMap<string, EvmChain>): Service {
  const pages = explorerPages(networks)
  return async (asked) => {
    const [, name = '', api, version, kind, address = '', what] = asked.path.split('/')
    const network = networks.get(name)
    if (!network) return undefined
    if (api !== 'api') return pages(asked)
    if (version !== 'v2' || kind !== 'addresses') return undefined
    const history = await network.history()
    if (what === 'transactions') return items((await history?.transactions(address))?.map(row) ?? [])
    if (what === 'token-transfers') {
      const moved = (await history?.transfers(address)) ?? []
      const isIn = ({ to }: TokenTransfer) => to.toLowerCase() === address.toLowerCase()
      return items(moved.filter((one) => asked.query.get('filter') !== 'to' || isIn(one)).map(transfer))
    }
    if (what === 'internal-transactions') return items((await history?.payouts(address))?.map(payout) ?? [])
    if (what === 'token-balances') return Response.json(history ? await balances(history, address) : [])
    // Nobody has made a collectible here.
    if (what === 'nft') return items([])
    return undefined
  }
}

const items = (list: readonly object[]) => Response.json({ items: list.slice(0, 50), next_page_params: null })

function row({ hash, from, to, value, input, atMs, failed, feeWei, block }: EvmTransaction): object {
  return {
    hash,
    from: { hash: from },
    to: { hash: to },
    value: value.toString(),
    raw_input: input,
    timestamp: new Date(atMs).toISOString(),
    status: failed ? 'error' : 'ok',
    result: failed ? 'execution reverted' : 'success',
    fee: { type: 'actual', value: feeWei.toString() },
    block_number: block,
  }
}

function transfer({ hash, atMs, from, to, amount, token }: TokenTransfer): object {
  return {
    transaction_hash: hash,
    timestamp: new Date(atMs).toISOString(),
    from: { hash: from },
    to: { hash: to },
    type: 'token_transfer',
    token: {
      address_hash: token.address,
      symbol: token.symbol,
      decimals: String(token.decimals),
      type: 'ERC-20',
    },
    total: { value: amount.toString(), decimals: String(token.decimals) },
  }
}

const payout = ({ hash, atMs, from, to, value }: Payout): object => ({
  transaction_hash: hash,
  timestamp: new Date(atMs).toISOString(),
  from: { hash: from },
  to: { hash: to },
  type: 'call',
  success: true,
  value: value.toString(),
})

async function balances(history: EvmHistory, address: string): Promise<object[]> {
  return (await history.holdings(address)).map(({ token, raw }) => ({
    token: {
      address_hash: token.address,
      name: token.name,
      symbol: token.symbol,
      decimals: String(token.decimals),
      type: 'ERC-20',
      icon_url: null,
    },
    token_id: null,
    value: raw.toString(),
  }))
}
