import type { Chain } from '#world/chain.ts'
import type { Service } from '#world/service.ts'

const SHORT: Readonly<Record<string, string>> = {
  eth: 'ethereum',
  arb: 'arbitrum',
  opt: 'optimism',
  avax: 'avalanche',
}

const noKey = () => Response.json({ error: { message: 'Must be authenticated!' } }, { status: 401 })

/** /x/alchemy/<network>-mainnet/v2/<key>: nodes that people reach with a key of their own. */
export function alchemy(chains: ReadonlyMap<string, Chain>): Service {
  return (asked) => {
    const [, slug = '', , key] = asked.path.split('/')
    const name = slug.replace('-mainnet', '')
    const chain = chains.get(SHORT[name] ?? name)
    return key ? chain?.answer(asked) : noKey()
  }
}

export function helius(chains: ReadonlyMap<string, Chain>): Service {
  return (asked) => (asked.query.get('api-key') ? chains.get('solana')?.answer(asked) : noKey())
}
