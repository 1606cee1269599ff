import { HttpError } from '#lib/http/fetchJson.ts'
import type { Fetch } from '#lib/http/serviceFetch.ts'

import { type NadFunToken, parseNadFunToken } from './core/nadFunToken.ts'
import { askNadFun } from './nadFunApi.ts'

/** Null for an address that the launchpad doesn't know; throws when it doesn't answer. */
export async function fetchNadFunToken(
  address: string,
  fetch?: Fetch,
  signal?: AbortSignal,
): Promise<NadFunToken | null> {
  try {
    const path = `/token/metadata/${encodeURIComponent(address)}`
    const token = parseNadFunToken(await askNadFun(path, { fetch, signal }))
    // Trades go to the record's address, so a record of another token must never pass for this one.
    return token?.address.toLowerCase() === address.toLowerCase() ? token : null
  } catch (error) {
    if (error instanceof HttpError && error.status === 404) return null
    throw error
  }
}
