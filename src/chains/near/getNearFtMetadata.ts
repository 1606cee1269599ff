import { near } from '#config/deployment/near.ts'
import { isDecimals } from '#lib/amounts/isDecimals.ts'
import { asList, asRecord, asText } from '#lib/asValue.ts'
import { bytesToBase64 } from '#lib/encoding/base64.ts'
import { bytesToUtf8, utf8ToBytes } from '#lib/encoding/utf8.ts'
import { askHedged } from '#lib/endpoints.ts'
import { jsonRpc } from '#lib/http/jsonRpc.ts'
import { type Fetch, serviceFetch } from '#lib/http/serviceFetch.ts'

const MOST_DECIMALS = 36

/** A token's NEP-148 metadata, as its contract wrote it: clean the texts before showing them. Throws for a non-token. */
export async function getNearFtMetadata(
  contractId: string,
  fetch: Fetch = serviceFetch.node,
): Promise<{ symbol: string; name: string; decimals: number }> {
  const params = {
    request_type: 'call_function',
    finality: 'final',
    account_id: contractId,
    method_name: 'ft_metadata',
    args_base64: bytesToBase64(utf8ToBytes('{}')),
  }
  const answer = await askHedged(near.nodes, (url, signal) =>
    jsonRpc(url, 'query', params, { fetch, signal }),
  )
  const bytes = Uint8Array.from(asList(asRecord(answer)['result']), Number)
  const { symbol, name, decimals } = asRecord(JSON.parse(bytesToUtf8(bytes)))
  if (!isDecimals(decimals) || decimals > MOST_DECIMALS)
    throw new TypeError(`${contractId} reports invalid decimals`)
  return { symbol: asText(symbol), name: asText(name), decimals }
}
