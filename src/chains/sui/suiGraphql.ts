import { chainNodes } from '#config/deployment/chainNodes.ts'
import { asList, asRecord, asText } from '#lib/asValue.ts'
import { fetchReply, jsonBody, jsonOf } from '#lib/http/fetchReply.ts'
import { type Fetch, serviceFetch } from '#lib/http/serviceFetch.ts'
import { isRecord } from '#lib/isRecord.ts'

/** The service's own error, as opposed to silence. It may come with any HTTP status. */
export class SuiGraphqlError extends Error {
  override readonly name = 'SuiGraphqlError'
}

/** The `data` of a query or mutation. */
export async function suiGraphql(
  query: string,
  variables: object = {},
  fetch: Fetch = serviceFetch.node,
): Promise<Record<string, unknown>> {
  const reply = await fetchReply(chainNodes.sui, { fetch, post: jsonBody({ query, variables }) })
  const [error] = asList(asRecord(reply.json)['errors'])
  if (error !== undefined)
    throw new SuiGraphqlError(`Sui GraphQL: ${asText(asRecord(error)['message']) || 'error'}`)
  const { data } = asRecord(jsonOf(reply))
  if (!isRecord(data)) throw new Error('Sui GraphQL: empty response')
  return data
}
