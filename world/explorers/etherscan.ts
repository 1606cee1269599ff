import type { EvmChain } from '#world/evm/chain.ts'
import type { Service } from '#world/service.ts'

/** The explorer API that serves many networks under one address and wants a key. */
export function etherscan(networks: ReadonlyMap<string, EvmChain>): Service {
  return async ({ path, query }) => {
    if (path !== '/v2/api' || query.get('module') !== 'account') return undefined
    if (!query.get('apikey')) return refusal('Missing/Invalid API Key')
    const network = [...networks.values()].find((one) => one.network.chainId === Number(query.get('chainid')))
    if (!network) return refusal('Missing or unsupported chainid parameter')
    const history = await network.history()
    const address = query.get('address') ?? ''
    const rows = await read(query.get('action'))
    if (!rows) return undefined
    const size = Number(query.get('offset') ?? 10_000)
    const start = size * (Number(query.get('page') ?? 1) - 1)
    return Response.json(
      rows.length > start
        ? { status: '1', message: 'OK', result: rows.slice(start, start + size) }
        : { status: '0', message: 'No transactions found', result: [] },
    )

    async function read(action: string | null): Promise<object[] | undefined> {
      if (action === 'tokentx') {
        const moved = (await history?.transfers(address)) ?? []
        return moved.map(({ hash, atMs, from, to, amount, token }) => ({
          hash,
          timeStamp: String(atMs / 1_000),
          from: from.toLowerCase(),
          to: to.toLowerCase(),
          value: amount.toString(),
          contractAddress: token.address.toLowerCase(),
          tokenName: token.name,
          tokenSymbol: token.symbol,
          tokenDecimal: String(token.decimals),
        }))
      }
      if (action === 'txlist') {
        const sent = (await history?.transactions(address)) ?? []
        return sent.map(({ hash, atMs, from, to, value, input, failed, block }) => ({
          hash,
          blockNumber: String(block),
          timeStamp: String(atMs / 1_000),
          from: from.toLowerCase(),
          to: to.toLowerCase(),
          value: value.toString(),
          input,
          isError: failed ? '1' : '0',
        }))
      }
      if (action === 'txlistinternal') {
        const paid = (await history?.payouts(address)) ?? []
        return paid.map(({ hash, atMs, from, to, value }) => ({
          hash,
          timeStamp: String(atMs / 1_000),
          from: from.toLowerCase(),
          to: to.toLowerCase(),
          value: value.toString(),
          type: 'call',
          isError: '0',
        }))
      }
      return undefined
    }
  }
}

const refusal = (result: string) => Response.json({ status: '0', message: 'NOTOK', result })
