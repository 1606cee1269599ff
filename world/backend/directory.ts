import { NETWORKS } from '#world/networks.ts'
import type { Service } from '#world/service.ts'

/** The backend's list of networks that a person can add by name, coin or number. */
export const directory: Service = ({ query, origin }) => {
  const wanted = (query.get('q') ?? '').trim().toLowerCase()
  const found = NETWORKS.filter(
    ({ id, name, symbol, chainId }) =>
      [id, name, symbol].some((text) => text.toLowerCase().includes(wanted)) || String(chainId) === wanted,
  )
  return Response.json({
    data: found.map(({ id, name, symbol, chainId }) => ({
      chainId,
      name,
      symbol,
      decimals: 18,
      rpcs: [`${origin}/rpc/${id}`],
      explorer: '',
      testnet: id.endsWith('testnet'),
    })),
  })
}
