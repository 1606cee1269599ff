// Membership is a set of the owner's intents, which devices merge and replay. A list of members could be overwritten by a
// device that hasn't synced, and bring back somebody who was removed.

import { asList } from '#lib/asValue.ts'
import { isRecord } from '#lib/isRecord.ts'
import {
  compareText,
  digestOf,
  isHex32,
  isId,
  isWhole,
  jsonBytes,
  labelled,
} from '#passwords/core/formats.ts'

import { type Member, type Policy, type Rights, isPolicy, isRights } from './members.ts'

export type IntentChange =
  | { op: 'add'; vault: string; card: string; rights: Rights; policy: Policy | null }
  | { op: 'remove'; vault: string; card: null; rights: null; policy: null }

/** `dev` is the device that recorded it, `id` a digest of the other fields. */
export type ShareIntent = Readonly<IntentChange & { rev: number; dev: string; id: string }>

export interface Membership {
  readonly members: readonly Member[]
  readonly policies: Readonly<Record<string, Policy>>
}

/** The same on every device, so that their baselines merge into one. */
const BASELINE_DEVICE = '0'.repeat(32)

export function newIntent(change: IntentChange, rev: number, dev: string): ShareIntent {
  const { op, vault, card, rights, policy } = change
  const id = digestOf(labelled('intent', jsonBytes([op, vault, card, rights, policy, rev, dev])))
  return { ...change, rev, dev, id }
}

export function removal(vault: string): IntentChange {
  return { op: 'remove', vault, card: null, rights: null, policy: null }
}

/** The members that a folder had before its first intent. */
export function baselineIntents({ members, policies }: Membership): ShareIntent[] {
  return members.map((member) =>
    newIntent({ op: 'add', ...member, policy: policies[member.vault] ?? null }, 0, BASELINE_DEVICE),
  )
}

export function parseIntents(value: unknown): ShareIntent[] {
  return asList(value).flatMap((item) => parseIntent(item) ?? [])
}

function parseIntent(value: unknown): ShareIntent | undefined {
  if (!isRecord(value)) return undefined
  const { op, vault, card, rights, policy, rev, dev, id } = value
  if (!isId(vault) || !isId(dev) || !isWhole(rev)) return undefined
  let change = removal(vault)
  if (op === 'add' && isHex32(card) && isRights(rights))
    change = { op, vault, card, rights, policy: isPolicy(policy) ? policy : null }
  else if (op !== 'remove') return undefined
  const intent = newIntent(change, rev, dev)
  return intent.id === id ? intent : undefined
}

/** The last word about each vault, in replay order. Of two with one revision, the one that gives less has it. */
export function mergeIntents(a: readonly ShareIntent[], b: readonly ShareIntent[]): ShareIntent[] {
  const inOrder = [...a, ...b].toSorted(
    (x, y) =>
      x.rev - y.rev ||
      compareText(x.op, y.op) ||
      compareText(y.rights ?? '', x.rights ?? '') ||
      compareText(x.id, y.id),
  )
  const lastWords = new Map(inOrder.map((intent) => [intent.vault, intent]))
  return inOrder.filter((intent) => lastWords.get(intent.vault) === intent)
}

export function replayIntents(intents: readonly ShareIntent[]): Membership {
  const lastWords = new Map(intents.map((intent) => [intent.vault, intent]))
  const added = [...lastWords.values()].filter((intent) => intent.op === 'add')
  return {
    members: added.map(({ vault, card, rights }) => ({ vault, card, rights })),
    policies: Object.fromEntries(added.flatMap(({ vault, policy }) => (policy ? [[vault, policy]] : []))),
  }
}
