/*
 * Answers two families of paths over the same EVM networks. Paths in the Etherscan style are
 * rewritten and handed to the handler from etherscan.ts, so both explorers share one
 * implementation. Address paths are answered here from the network's history, as transactions or
 * token holdings. Other paths give undefined.
 */
import type { EvmChain } from '#world/evm/chain.ts'
import type { Service } from '#world/service.ts'

import { etherscan } from './etherscan.ts'

/** An explorer's API for networks that run none of their own. */
export function routescan(networks: ReadonlyMap<string, EvmChain>): Service {
  const likeEtherscan = etherscan(networks)
  return async (asked) => {
    const { path, query } = asked
    const [, id] = /^\/v2\/network\/mainnet\/evm\/(\d+)\/etherscan\/api$/.exec(path) ?? []
    // A path for chain 143, say, goes on as /v2/api with chainid=143 added to the query, because
    // the shared handler serves all networks at one path.
    if (id) {
      // The same API for one network, which asks for no key.
      const same = new URLSearchParams([...query, ['chainid', id], ['apikey', 'none']])
      return likeEtherscan({ ...asked, path: '/v2/api', query: same })
    }
    // The chain id in the path is text, so it becomes a number before the comparison. An unknown
    // network leaves the history undefined, which ends in an empty list and not in an error.
    const found = /^\/v2\/network\/mainnet\/evm\/(\d+)\/address\/(\w+)\/(transactions|erc20-holdings)$/.exec(
      path,
    )
    if (!found) return undefined
    const [, chainId, address = '', what] = found
    const network = [...networks.values()].find((one) => one.network.chainId === Number(chainId))
    const history = await network?.history()
    const limit = Number(query.get('limit') ?? 25)
    if (what === 'transactions') {
      const sent = (await history?.transactions(address)) ?? []
      const items = sent.slice(0, limit).map(({ hash, from, to, value, atMs, failed }) => ({
        id: hash,
        from,
        to,
        value: value.toString(),
        timestamp: new Date(atMs).toISOString(),
        status: failed ? 'failed' : 'success',
      }))
      return Response.json({ items })
    }
    // The limit applies to transactions only; holdings are listed in full. Raw amounts become
    // strings, since JSON can't hold a bigint.
    const items = ((await history?.holdings(address)) ?? []).map(({ token, raw }) => ({
      tokenAddress: token.address,
      tokenName: token.name,
      tokenSymbol: token.symbol,
      tokenDecimals: token.decimals,
      tokenQuantity: raw.toString(),
    }))
    return Response.json({ items })
  }
}
