// What this device asked the watch service to propose. A push or a link is accepted only if it matches one of these.

import { useWalletStore } from '#app/session/useWalletStore.ts'
import { ordersKeys } from '#config/storageKeys/orders.ts'
import type { AgentAction } from '#core/agent/agentAction.ts'
import { parseToolCall } from '#core/agent/parseToolCall.ts'
import { asRecord, asText } from '#lib/asValue.ts'
import { attempt } from '#lib/attempt.ts'
import { base64urlToBytes } from '#lib/encoding/base64url.ts'
import { readLocalList, writeLocalList } from '#lib/localList.ts'
import { ownerOf } from '#orders/rules/core/orderRule.ts'

const MAX_ARMED = 100
const FIELDS = ['tool', 'token', 'amount', 'chain'] as const

type Terms = Partial<Record<(typeof FIELDS)[number], string>>
/** What the device fills in itself, whatever a link says: the coin that pays, and the address behind a symbol. */
type OwnTerms = Partial<Record<'pay' | 'address', string>>
type ArmedWatch = Terms & {
  readonly id: string
  readonly at: number
  readonly own?: OwnTerms
  /** Who trades when it fires, by `ownerOf`. */
  readonly account: string
}

const openOwner = () => {
  const { account } = useWalletStore.getState()
  return account ? ownerOf(account) : undefined
}

/** Without its empty fields. An amount is compared as it is written. */
function termsOf(action: Readonly<Record<string, unknown>>): Terms {
  const texts = FIELDS.map((name) => {
    const text = asText(action[name]).trim()
    return [name, name === 'amount' ? text : text.toLowerCase()]
  })
  return Object.fromEntries(texts.filter(([, text]) => text !== ''))
}

const readArmedWatches = () =>
  readLocalList(ordersKeys.armedWatches).filter(
    (one): one is ArmedWatch => asText(asRecord(one)['tool']) !== '',
  )
const others = (id: string) => readArmedWatches().filter((watch) => watch.id !== id)
const write = (watches: readonly ArmedWatch[]) =>
  attempt(() => writeLocalList(ordersKeys.armedWatches, watches.slice(0, MAX_ARMED)))

/** Stands for the id of a watch that may have been made, though its answer was lost. */
export const LOST_ID = ''

export function rememberArmedWatch(id: string, action: AgentAction, account = openOwner() ?? ''): void {
  const { pay, address } = action
  const own = { ...(pay && { pay }), ...(address && { address }) }
  write([{ id, at: Date.now(), ...termsOf(action), own, account }, ...others(id)])
}

export function forgetArmedWatch(id: string): void {
  write(others(readArmedWatches().some((watch) => watch.id === id) ? id : LOST_ID))
}

/** Only a radar or a copied wallet lets a link choose the token. */
export function isTokenArmed({ token = '' }: AgentAction): boolean {
  return readArmedWatches().some((watch) => watch.token === token.toLowerCase())
}

/** The watch that proposes this. Two accounts may have armed the same: then the one that is open goes first. */
function watchOf(action: Readonly<Record<string, unknown>>): ArmedWatch | undefined {
  const terms = termsOf(action)
  const matching = readArmedWatches().filter((armed) =>
    FIELDS.every((name) => !armed[name] || armed[name] === terms[name]),
  )
  return matching.find(({ account }) => account === openOwner()) ?? matching[0]
}

/** The account that armed it, by `ownerOf`. */
export const armedBy = (action: AgentAction): string | undefined => watchOf(action)?.account

/** Null for anything that this device didn't arm. */
export function decodeProposeLink(payload: string): AgentAction | null {
  const proposed = asRecord(
    attempt(() => JSON.parse(new TextDecoder().decode(base64urlToBytes(payload.replace(/=+$/, ''))))),
  )
  const watch = watchOf(proposed)
  const action = watch && parseToolCall({ ...proposed, pay: undefined })
  // The catalogue has no `chain` for these tools, so it is taken from what the device itself armed.
  return action ? { ...action, ...watch.own, ...(watch.chain && { chain: watch.chain }) } : null
}
