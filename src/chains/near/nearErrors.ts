import { stringifyExactJson } from '#lib/encoding/exactJson.ts'
import { UserError } from '#lib/UserError.ts'

import { nearT as t } from './texts.ts'

/** A node's error answer. Its message may quote the node: `explainNearError` gives what a person is shown. */
export class NearRpcError extends Error {
  override readonly name = 'NearRpcError'
  readonly causeName: string
  readonly rpcMessage: string
  readonly data: unknown

  constructor(causeName: string, rpcMessage: string, data: unknown) {
    super(describeNearRpcError(causeName, rpcMessage, data))
    this.causeName = causeName
    this.rpcMessage = rpcMessage
    this.data = data
  }
}

export class NearUnknownAccount extends UserError {
  override readonly name = 'NearUnknownAccount'

  constructor() {
    super(t('unknownAccount'))
  }
}

export class NearUnknownAccessKey extends UserError {
  override readonly name = 'NearUnknownAccessKey'

  constructor() {
    super(t('unknownKey'))
  }
}

const SENTENCES = [
  [/InvalidNonce/, 'nonceUsed'],
  [/NotEnoughBalance/, 'notEnoughBalance'],
  [/LackBalanceForState/, 'storageReserve'],
  [/Expired/, 'expired'],
  [/ShardCongested|ShardStuck/, 'congested'],
  [/InvalidSignature|InvalidAccessKeyError/, 'badSignature'],
] as const

export function describeNearRpcError(causeName: string, message: string, data: unknown): string {
  const detail = detailOf(data)
  const head = message || causeName || 'NEAR RPC error'
  const cause = causeName && causeName !== head ? ` (${causeName})` : ''
  return ownSentence(causeName, message, detail) ?? `${head}${cause}${detail && `: ${detail.slice(0, 220)}`}`
}

/** Turns a refusal that we have a sentence for into a `UserError`; any other error stays as it is. */
export function explainNearError(error: unknown): unknown {
  const sentence =
    error instanceof NearRpcError && ownSentence(error.causeName, error.rpcMessage, detailOf(error.data))
  return sentence ? new UserError(sentence, { cause: error }) : error
}

function ownSentence(causeName: string, message: string, detail: string): string | undefined {
  const [, key] = SENTENCES.find(([pattern]) => pattern.test(`${message} ${detail}`)) ?? []
  if (key) return t(key)
  return causeName === 'TIMEOUT_ERROR' ? t('nodeTimeout') : undefined
}

function detailOf(data: unknown): string {
  if (data === undefined || data === null) return ''
  return typeof data === 'string' ? data : stringifyExactJson(data)
}
