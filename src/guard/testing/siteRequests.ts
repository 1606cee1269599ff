/*
 * Builds normalized site requests for tests, with a fixed account, a verified origin and Base as
 * the chain unless the caller overrides them.
 */
import { chainById } from '#core/chains/chains.ts'
import { type IncomingRequest, type SiteRequest, normalizeSiteRequest } from '#guard/requests/siteRequest.ts'

export const ACCOUNT = {
  id: 'hd:0',
  evmAddress: '0xd8dA6BF26964aF9D7eEd9e03E53415D37aA96045',
  solanaAddress: '9WzDXwBbmkg8ZTbNMqUxvQRAyrZzDsGYdLVL9zYtAWWM',
  nearAddress: 'mira.near',
} as const

/** The method's prefix names its family. */
export function siteRequest(
  method: string,
  params: unknown,
  more: Partial<IncomingRequest> = {},
): SiteRequest {
  // 'solana_signMessage' gives 'solana', while a method with neither prefix, such as
  // 'personal_sign', gives 'evm'.
  const family = (['solana', 'near'] as const).find((one) => method.startsWith(`${one}_`)) ?? 'evm'
  const site = { transport: 'ext', origin: 'https://app.example', originVerified: true } as const
  // `more` is spread last, so it can replace the derived family too.
  return normalizeSiteRequest({
    ...site,
    family,
    method,
    params,
    chain: chainById('base'),
    account: ACCOUNT,
    ...more,
  })
}
