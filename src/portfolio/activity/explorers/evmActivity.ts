import type { ChainDescriptor } from '#core/chains/chains.ts'
import { explorers } from '#config/deployment/explorers.ts'
import { asList, asRecord, asText } from '#lib/asValue.ts'
import { fetchJson } from '#lib/http/fetchJson.ts'
import { type Fetch, serviceFetch } from '#lib/http/serviceFetch.ts'

import { directionOf, momentOf, ROWS_A_CHAIN, wholeCoins, type ExplorerTx } from './explorerTx.ts'

const AVALANCHE = 43114
const OP_MAINNET = 10

/** Whether somebody tells the history of an EVM network without being asked for a key. */
export function hasExplorerHistory({ chainId, explorer }: ChainDescriptor): boolean {
  return chainId === AVALANCHE || (explorer.includes('blockscout') && chainId !== OP_MAINNET)
}

/** The newest first. Throws when the explorer doesn't answer. */
export function getEvmActivity(
  chain: ChainDescriptor,
  address: string,
  fetch: Fetch = serviceFetch.explorer,
): Promise<ExplorerTx[]> {
  if (!hasExplorerHistory(chain)) return Promise.resolve([])
  return chain.chainId === AVALANCHE && !chain.explorer.includes('blockscout')
    ? getRoutescanActivity(chain, address, fetch)
    : getBlockscoutActivity(chain, address, fetch)
}

async function getRoutescanActivity(chain: ChainDescriptor, address: string, fetch: Fetch) {
  const base = `${explorers.routescan}/v2/network/mainnet/evm/${chain.chainId}`
  const answer = await fetchJson(`${base}/address/${address}/transactions?limit=${ROWS_A_CHAIN}`, { fetch })
  return items(answer).map((item) =>
    transaction(chain, address, item, {
      hash: asText(item['id']),
      from: item['from'],
      to: item['to'],
      failed: ['0', 'failed', 'error'].includes(String(item['status'])),
    }),
  )
}

async function getBlockscoutActivity(chain: ChainDescriptor, address: string, fetch: Fetch) {
  const answer = await fetchJson(`${chain.explorer}/api/v2/addresses/${address}/transactions`, { fetch })
  return items(answer).map((item) => ({
    ...transaction(chain, address, item, {
      hash: asText(item['hash']),
      from: asRecord(item['from'])['hash'],
      to: asRecord(item['to'])['hash'],
      failed: ['0', 'error'].includes(String(item['status'])) || item['result'] === 'error',
    }),
    ...(item['result'] === 'pending' && { waiting: true as const }),
  }))
}

const items = (answer: unknown) => asList(asRecord(answer)['items']).slice(0, ROWS_A_CHAIN).map(asRecord)

function transaction(
  { id, name, explorer, gasToken }: ChainDescriptor,
  address: string,
  item: Record<string, unknown>,
  { hash, from, to, failed }: { hash: string; from: unknown; to: unknown; failed: boolean },
): ExplorerTx {
  return {
    chainId: id,
    chainName: name,
    hash,
    timestamp: momentOf(item['timestamp']),
    explorer: `${explorer}/tx/${hash}`,
    direction: directionOf(asText(from).toLowerCase(), asText(to).toLowerCase(), address.toLowerCase()),
    valueUi: wholeCoins(item['value'], gasToken.decimals),
    symbol: gasToken.symbol,
    failed,
  }
}
