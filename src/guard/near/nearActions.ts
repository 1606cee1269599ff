// Sites get transfers and contract calls, never keys or code.

import { near } from '#config/deployment/near.ts'
import type { NearAction } from '#core/chains/near/nearTransaction.ts'
import { clipText } from '#guard/core/clipText.ts'
import { asList, asRecord } from '#lib/asValue.ts'
import { attempt } from '#lib/attempt.ts'
import { decodeBase64Loose } from '#lib/encoding/decodeBase64Loose.ts'
import { bytesToUtf8, utf8ToBytes } from '#lib/encoding/utf8.ts'
import { isRecord } from '#lib/isRecord.ts'
import { UserError } from '#lib/UserError.ts'

import { t } from './texts.ts'

const TGAS = 10n ** 12n
export const DEFAULT_NEAR_GAS = 30n * TGAS
export const MAX_NEAR_GAS = 300n * TGAS

export type SiteNearAction = Extract<NearAction, { kind: 'transfer' | 'functionCall' }>

/** Throws a `UserError` for anything that the wallet won't sign. */
export function parseNearActions(actions: unknown): SiteNearAction[] {
  if (asList(actions).length === 0) throw new UserError(t('refuse.noActions'))
  return asList(actions).map((action) => {
    const { type, params } = readAction(action)
    if (type === 'Transfer') return { kind: 'transfer', deposit: readNearAmount(params['deposit']) }
    if (type !== 'FunctionCall') throw new UserError(t('refuse.type', { type: clipText(type, 40) }))
    const { methodName, args, deposit } = params
    if (typeof methodName !== 'string' || !methodName) throw new UserError(t('refuse.noMethod'))
    const gas = readNearAmount(params['gas'] ?? DEFAULT_NEAR_GAS)
    if (gas > MAX_NEAR_GAS) throw new UserError(t('refuse.gas'))
    return {
      kind: 'functionCall',
      methodName,
      args: nearArgsBytes(args),
      gas,
      deposit: readNearAmount(deposit),
    }
  })
}

export function readAction(action: unknown): { type: unknown; params: Record<string, unknown> } {
  const { type, params } = asRecord(action)
  return { type, params: asRecord(params) }
}

export function functionCalls(actions: unknown): Record<string, unknown>[] {
  return asList(actions)
    .map(readAction)
    .flatMap(({ type, params }) => (type === 'FunctionCall' ? [params] : []))
}

/** yoctoNEAR or gas; what is absent is 0. */
export function readNearAmount(value: unknown): bigint {
  const given = value ?? ''
  const text = typeof given === 'string' ? given : clipText(given)
  if (!/^\d*$/.test(text)) throw new UserError(t('refuse.amount', { value: clipText(text.slice(0, 24)) }))
  return BigInt(text)
}

export function nearArgsBytes(args: unknown): Uint8Array {
  if (args instanceof Uint8Array) return args
  if (isRecord(args) && typeof args['b64'] === 'string') return decodeBase64Loose(args['b64'])
  if (Array.isArray(args) && args.every((byte) => typeof byte === 'number')) return Uint8Array.from(args)
  return utf8ToBytes(typeof args === 'string' ? args : JSON.stringify(args ?? {}))
}

/** The arguments as the contract will read them, in whichever form the site sent them. */
export function readCallArgs(args: unknown): Record<string, unknown> | undefined {
  const parsed = attempt(() => JSON.parse(bytesToUtf8(nearArgsBytes(args))) as unknown)
  return isRecord(parsed) ? parsed : undefined
}

export function isIntentsContract(account: unknown): boolean {
  return typeof account === 'string' && account.trim().toLowerCase() === near.intentsContract
}

/** Refuses to switch off direct calls on NEAR Intents, which would lock the wallet out of its balance there. */
export function guardIntentsAuth(receiverId: unknown, actions: unknown): void {
  const disables = ({ methodName, args }: Record<string, unknown>) =>
    methodName === 'disable_auth_by_predecessor_id' ||
    (methodName === 'set_auth_by_predecessor_id' && readCallArgs(args)?.['enabled'] !== true)
  if (receiverId === near.intentsContract && functionCalls(actions).some(disables))
    throw new UserError(t('refuse.directCalls'))
}
