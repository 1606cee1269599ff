import { createClient, fallback, http } from 'viem'
import { getEnsAddress, normalize } from 'viem/ens'

import { deployment } from '#config/deployment.ts'
import { serviceFetch } from '#lib/http/serviceFetch.ts'

/** The address that an ENS name stands for; null when it has none. Throws for what can't be a name, or can't be asked. */
export async function resolveEnsName(name: string, urls: readonly string[]): Promise<string | null> {
  const endpoints = urls.map((url) => http(url, { timeout: 8000, retryCount: 1, fetchFn: serviceFetch.node }))
  const client = createClient({ transport: fallback(endpoints, { retryCount: 0 }) })
  return getEnsAddress(client, {
    name: normalize(name.trim()),
    universalResolverAddress: deployment.names.ensResolver,
  })
}
