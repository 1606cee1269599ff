import type { Hex } from '#lib/encoding/hex.ts'
import { hexToUtf8, utf8ToHex } from '#lib/encoding/utf8Hex.ts'

/** What the relay is asked, as JSON. */
export interface RelayRequest {
  readonly path: `/${string}`
  readonly body: object
}

/**
 * The same where the store must not tell who is paid: only the open wallet reads it. The digest beside it tells nothing, since
 * such calls carry a proof that is another one each time.
 */
export interface SealedRequest {
  readonly accountId: string
  readonly sealed: Hex
}

const LABEL = 'relay-request'

// Lazy, since pages that open without a wallet load this file, too.
const loadKeyring = async () => (await import('#keyring/client/keyring.ts')).keyring

export async function sealRequest(accountId: string, request: RelayRequest): Promise<SealedRequest> {
  const keyring = await loadKeyring()
  return {
    accountId,
    sealed: await keyring.mailSealStore(accountId, LABEL, utf8ToHex(JSON.stringify(request))),
  }
}

export async function openRequest(request: RelayRequest | SealedRequest): Promise<RelayRequest> {
  if ('path' in request) return request
  const keyring = await loadKeyring()
  return JSON.parse(
    hexToUtf8(await keyring.mailOpenStore(request.accountId, LABEL, request.sealed)),
  ) as RelayRequest
}
