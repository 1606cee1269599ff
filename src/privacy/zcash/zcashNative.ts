// Three calls of the Android app's engine carry the recovery phrase, and the bridge may put a call's arguments into an
// error. So of a failed call only its code is kept, whether it was answered, and a text without a trace of the phrase.

import { callPlugin } from '#app/session/platform/nativeShell.ts'
import { asNumber, asRecord, asText } from '#lib/asValue.ts'
import { withTimeout } from '#lib/withTimeout.ts'

export interface NativeFailure {
  readonly ok: false
  /** "seed_required", "unknown_account", "proposal_gone", "stale" or "behind", among others. */
  readonly code: string
  /** The engine's own words, perhaps none. */
  readonly error: string
  /** False when no answer came: it may have done what was asked. */
  readonly answered: boolean
  /** A transaction was made, and may be on its way. */
  readonly built: boolean
}

export type NativeReply<Answer = unknown> = ({ readonly ok: true } & Answer) | NativeFailure

/** Amounts are zatoshi. */
export interface ShieldedSummary {
  /** The account can be used. */
  readonly ready: boolean
  readonly scanned: number
  readonly tip: number
  readonly ironwood: bigint
  /** A second shielded balance. */
  readonly legacy: bigint
  /** Not confirmed yet. */
  readonly pending: bigint
}

/** `proposal` is the engine's own, and only handed back. */
export interface ShieldedProposal {
  readonly proposal: unknown
  readonly fee: bigint
}

const zatoshi = (value: unknown) => {
  const number = asNumber(value) ?? 0
  return BigInt(Math.max(0, Math.round(number)))
}

export const zcashNative = {
  summary: (account: string): Promise<NativeReply<{ summary: ShieldedSummary }>> =>
    ask('summary', { account }, ({ ready, scanned, tip, ironwood, legacy, pending }) => ({
      summary: {
        ready: ready === true,
        scanned: asNumber(scanned) ?? 0,
        tip: asNumber(tip) ?? 0,
        ironwood: zatoshi(ironwood),
        legacy: zatoshi(legacy),
        pending: zatoshi(pending),
      },
    })),
  address: (account: string): Promise<NativeReply<{ address: string }>> =>
    ask('address', { account }, ({ address }) => ({ address: asText(address) })),
  sync: (): Promise<NativeReply> => ask('sync', {}, () => ({})),
  addAccount: (mnemonic: string, hdIndex: number): Promise<NativeReply<{ account: string }>> =>
    ask('addAccount', { mnemonic, hdIndex, birthday: 0 }, ({ account }) => ({ account: asText(account) })),
  upgrade: (mnemonic: string): Promise<NativeReply> => ask('upgrade', { mnemonic }, () => ({})),
  propose: (account: string, to: string, zats: bigint): Promise<NativeReply<ShieldedProposal>> =>
    ask('propose', { account, to, zats: String(zats) }, ({ proposal, fee }) => ({
      proposal,
      fee: zatoshi(fee),
    })),
  send: (proposal: unknown, mnemonic: string, hdIndex: number): Promise<NativeReply> =>
    ask('send', { proposal, mnemonic, hdIndex }, () => ({})),
  rebroadcast: (): Promise<NativeReply> => ask('rebroadcast', {}, () => ({})),
}

const DEADLINE_MS = 60_000
/** Proofs take a phone minutes. */
const SLOW_DEADLINE_MS = 5 * DEADLINE_MS

/** Nothing when no answer came. A scan has no deadline: the first one reads the whole chain. */
function answerOf(method: string, options: object): Promise<{ value: unknown } | undefined> {
  const answer = callPlugin('ZelvarZcash', method, options).then(
    (value) => ({ value }),
    () => undefined,
  )
  if (method === 'sync') return answer
  return withTimeout(answer, 'mnemonic' in options ? SLOW_DEADLINE_MS : DEADLINE_MS)
}

async function ask<Answer>(
  method: string,
  options: { mnemonic?: string } & Record<string, unknown>,
  read: (reply: Record<string, unknown>) => Answer,
): Promise<NativeReply<Answer>> {
  const { mnemonic = '' } = options
  const answer = await answerOf(method, options)
  if (!answer) return { ok: false, code: '', error: '', answered: false, built: false }
  const reply = asRecord(answer.value)
  const hasWorked = method === 'sync' ? reply['error'] === undefined : reply['ok'] === true
  if (hasWorked) return { ok: true, ...read(reply) }
  const error = asText(reply['error'])
  return {
    ok: false,
    code: asText(reply['code']),
    error: mnemonic && tellsOf(mnemonic, error) ? '' : error,
    answered: true,
    built: reply['built'] === true,
  }
}

/** Two words of the phrase in a row are enough: single ones are everyday English. */
export function tellsOf(mnemonic: string, text: string): boolean {
  const said = ` ${text.toLowerCase().replace(/[^a-z]+/g, ' ')} `
  const words = mnemonic.split(' ')
  return words.some((word, at) => at > 0 && said.includes(` ${words[at - 1]} ${word} `))
}
