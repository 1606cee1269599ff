// The hosted deposit: our backend signs a request, and the service's page takes it from there, in a frame.

import { backendClient } from '#config/backendClient.ts'
import { hostedDeposit } from '#config/deployment/ramps.ts'
import { asRecord, asText } from '#lib/asValue.ts'
import { HttpError } from '#lib/http/fetchJson.ts'
import { type Fetch, serviceFetch } from '#lib/http/serviceFetch.ts'
import { isRecord } from '#lib/isRecord.ts'
import { UserError } from '#lib/UserError.ts'

import { buyT as t } from './texts.ts'

const SIGNER_MS = 15_000

/** For any amount of USDC on Monad. Throws a `UserError`. */
export async function requestDeposit(address: string, fetch: Fetch = serviceFetch.backend): Promise<string> {
  if (!address) throw new UserError(t('buy.err.noAddress'))
  const { page, chainId, token } = hostedDeposit
  const body = { amount: null, chainId, address, token, callbackScheme: null, url: page, version: 'v1' }
  const answer = asRecord(await depositSigner(body, fetch))
  const signed = {
    merchantId: asText(answer['merchantId']),
    payload: asText(answer['payload']),
    signature: asText(answer['signature']),
  }
  const isWhole = signed.payload && signed.signature && isRecord(answer['preview'])
  if (!isWhole || signed.merchantId !== hostedDeposit.merchantId) throw new UserError(t('buy.err.answer'))
  return `${page}?${new URLSearchParams({ ...signed, theme: 'dark' }).toString()}`
}

async function depositSigner(body: object, fetch: Fetch): Promise<unknown> {
  try {
    return await backendClient.json('/blink/sign', { body, fetch, timeoutMs: SIGNER_MS })
  } catch (cause) {
    if (cause instanceof HttpError || cause instanceof SyntaxError)
      throw new UserError(t('buy.err.signer'), { cause })
    const isLate = cause instanceof Error && cause.name === 'TimeoutError'
    throw new UserError(t(isLate ? 'buy.err.slow' : 'buy.err.unreachable'), { cause })
  }
}

/** What the hosted page says of its flow. A message of any other window says nothing. */
export function depositNews(
  { source, origin, data }: MessageEvent<unknown>,
  frame: HTMLIFrameElement | null,
): 'completed' | 'dismissed' | undefined {
  if (!frame || source !== frame.contentWindow || origin !== new URL(hostedDeposit.page).origin)
    return undefined
  const { status } = asRecord(data)
  return status === 'completed' || status === 'dismissed' ? status : undefined
}
