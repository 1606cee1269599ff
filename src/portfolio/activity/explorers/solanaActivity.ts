import { askSolana } from '#chains/solana/solanaRpc.ts'
import type { ChainDescriptor } from '#core/chains/chains.ts'
import { asList, asRecord, asText } from '#lib/asValue.ts'
import { jsonRpc } from '#lib/http/jsonRpc.ts'
import { type Fetch, serviceFetch } from '#lib/http/serviceFetch.ts'

import { millisecondsOf, ROWS_A_CHAIN, type ExplorerTx } from './explorerTx.ts'

/** Nodes list the signatures only, so nobody knows what moved. */
export async function getSolanaActivity(
  { id, name, explorer, gasToken, rpcs }: ChainDescriptor,
  address: string,
  fetch: Fetch = serviceFetch.node,
): Promise<ExplorerTx[]> {
  const signatures = await askSolana(
    rpcs,
    (url) => jsonRpc(url, 'getSignaturesForAddress', [address, { limit: ROWS_A_CHAIN }], { fetch }),
    { fetch },
  )
  return asList(signatures)
    .map(asRecord)
    .map(({ signature, blockTime, err }) => ({
      chainId: id,
      chainName: name,
      hash: asText(signature),
      timestamp: millisecondsOf(blockTime, 1000),
      explorer: `${explorer}/tx/${asText(signature)}`,
      direction: 'tx',
      valueUi: null,
      symbol: gasToken.symbol,
      failed: err !== null && err !== undefined,
    }))
}
