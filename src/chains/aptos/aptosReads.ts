import { type ChainBalance, chainBalance } from '#chains/chainBalance.ts'
import { requiredUnits } from '#chains/sending/requiredUnits.ts'
import { explorers } from '#config/deployment/explorers.ts'
import { asList } from '#lib/asValue.ts'
import { fetchReply, jsonBody, jsonOf, type Reply } from '#lib/http/fetchReply.ts'
import { type Fetch, serviceFetch } from '#lib/http/serviceFetch.ts'

export const APT = { symbol: 'APT', decimals: 8 }
/** One APT. */
export const APTOS_OCTAS = 10n ** 8n

export function askAptos(path: string, body?: object, fetch: Fetch = serviceFetch.node): Promise<Reply> {
  return fetchReply(`${explorers.aptos.api}/v1${path}`, { fetch, ...(body && { post: jsonBody(body) }) })
}

export async function aptosView(
  name: string,
  types: readonly string[],
  args: readonly string[],
  fetch?: Fetch,
) {
  const call = { function: name, type_arguments: types, arguments: args }
  return asList(jsonOf(await askAptos('/view', call, fetch)))[0]
}

export async function readAptosOctas(address: string, fetch?: Fetch): Promise<bigint> {
  const octas = await aptosView('0x1::coin::balance', ['0x1::aptos_coin::AptosCoin'], [address], fetch)
  return requiredUnits(octas, 'Aptos')
}

export function getAptosBalance(address: string, fetch?: Fetch): Promise<ChainBalance> {
  return chainBalance(APT.decimals, () => readAptosOctas(address, fetch))
}
