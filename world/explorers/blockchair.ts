import type { Chain } from '#world/chain.ts'
import { COINS } from '#world/coins/utxo/coin.ts'
import type { Service } from '#world/service.ts'

/** /x/blockchair/<coin>: one explorer for Bitcoin's whole family, each coin under its name. */
export function blockchair(chains: ReadonlyMap<string, Chain>): Service {
  return (asked) => {
    const [, name = '', ...rest] = asked.path.split('/')
    const coin = Object.values(COINS).find(({ slug }) => slug === name)
    return coin && chains.get(coin.id)?.answer({ ...asked, path: `/${rest.join('/')}` })
  }
}
