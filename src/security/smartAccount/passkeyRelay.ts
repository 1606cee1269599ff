import { getAddress } from 'viem'

import { sponsorPost, SPONSOR_PATH, type SponsorAnswer } from '#chains/sponsor/sponsorPost.ts'
import { GATEWAY_BASE } from '#config/deployment/backend.ts'
import type { SignedAuthorization } from '#keyring/core/signRequests.ts'
import { asRecord } from '#lib/asValue.ts'
import { fetchJson } from '#lib/http/fetchJson.ts'
import { type Fetch, serviceFetch } from '#lib/http/serviceFetch.ts'

/** Never throws. A reply can take `ok` away, but never give it to an HTTP error. */
export async function sponsorRelayPost(path: `/${string}`, request: object): Promise<SponsorAnswer> {
  const answer = await sponsorPost(path, request)
  return {
    ...answer,
    ok: answer.ok && !['ok', 'delegated', 'sponsored'].some((flag) => answer.body[flag] === false),
  }
}

export const postDelegate = (address: string, authorization: SignedAuthorization): Promise<SponsorAnswer> =>
  sponsorRelayPost('/delegate', { address: getAddress(address), authorization })

/** Whether the relay moves accounts from version 1 to version 2. False on any failure. */
export function passkeyMigrationEnabled(fetch: Fetch = serviceFetch.backend): Promise<boolean> {
  return fetchJson(`${GATEWAY_BASE}${SPONSOR_PATH}/health`, { fetch }).then(
    (health) => asRecord(health)['passkeyMigration'] === true,
    () => false,
  )
}
