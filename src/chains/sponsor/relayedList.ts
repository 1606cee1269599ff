// What an account has signed for the relay within the last hour. Whoever holds it can submit it until its nonce is used, so
// it is stored before it leaves, for every tab and across a reload.

import { isRecord } from '#lib/isRecord.ts'
import { recordList } from '#lib/recordList.ts'
import { withLockIfFree } from '#lib/withLock.ts'

import { isRefusal, NO_ANSWER, type SponsorAnswer, sponsorPostAgain } from './sponsorPost.ts'

const GIVEN_UP_MS = 3_600_000
/** Home may look for the end of a payment only days later. */
const KEPT_MS = 30 * 24 * GIVEN_UP_MS
/** After an hour the account may pay in its place, so nobody may still be handing it in. */
const HANDED_IN_MS = GIVEN_UP_MS / 2
/** By then the relay has answered, or never will. */
const ANSWER_MS = 60_000

export interface Relayed {
  readonly nonce: bigint
  readonly atMs: number
  /** What the relay is asked, as JSON. Only in memory where the store must not tell who is paid. */
  readonly request?: { readonly path: `/${string}`; readonly body: object } | undefined
  /** When it may be asked again, which it isn't after a refusal. */
  readonly againAtMs?: number | undefined
  /** When its nonce was accounted for, and the person was told. */
  readonly settledAtMs?: number
}

export function relayedList<Item extends Relayed>(key: string, idOf: (item: Item) => string) {
  const list = recordList<Item>({
    key,
    keep: Infinity,
    idOf,
    isItem: (value): value is Item => isRecord(value) && typeof value['nonce'] === 'bigint',
  })
  /** If one of these writes is lost, the next payment reads the result once more. */
  const tidy = (change: Parameters<typeof list.change>[0]) => list.change(change).catch(() => undefined)

  /** Asks the relay, and at once again where no answer comes: only one with this nonce can land. Never throws. */
  const handIn = async (item: Item): Promise<SponsorAnswer> => {
    const { path, body } = item.request ?? {}
    const answer = path && body ? await sponsorPostAgain(path, body) : NO_ANSWER
    const againAtMs = isRefusal(answer) ? undefined : Date.now() + (answer.ok ? ANSWER_MS : 0)
    await list.patch(idOf(item), (one) => ({ ...one, againAtMs })).catch(() => undefined)
    return answer
  }

  return {
    ...list,
    handIn,
    /** Newest first. */
    read: async () => (await list.read()).filter(isRecent),
    find: async (id: string) => (await list.read()).find((one) => idOf(one) === id),
    /** The same calls at the same fee are the same operation again. */
    add: (item: Item) =>
      list.change((all) => [
        { ...item, againAtMs: item.atMs + ANSWER_MS },
        ...all.filter((one) => isKept(one) && idOf(one) !== idOf(item)),
      ]),
    /** It surely never left. */
    forget: (item: Item) => tidy((all) => all.filter((one) => idOf(one) !== idOf(item))),
    settle: (nonce: bigint) =>
      tidy((all) =>
        all.map((one) =>
          one.nonce === nonce ? { settledAtMs: Date.now(), ...one, request: undefined } : one,
        ),
      ),
    /**
     * For one that is still open: hands it in again where the relay may never have got it. One tab does, and if it is closed
     * meanwhile, the next.
     */
    handInAgain: (item: Item): Promise<void> => {
      const whenDue = async () => {
        // What was signed later with its nonce is what the person wants.
        const newest = (await list.read().catch(() => [])).find(({ nonce }) => nonce === item.nonce)
        if (newest && idOf(newest) === idOf(item) && isDue(newest))
          await handIn({ ...newest, request: newest.request ?? item.request })
      }
      return withLockIfFree(`${key}:${idOf(item)}`, whenDue, () => undefined)
    },
  }
}

const isDue = ({ atMs, againAtMs = Infinity, settledAtMs }: Relayed) =>
  settledAtMs === undefined && againAtMs <= Date.now() && Date.now() - atMs < HANDED_IN_MS

/** The relay may never have got it, and it still goes out by itself. */
export const isLost = ({ atMs, againAtMs, request }: Relayed): boolean =>
  request !== undefined && againAtMs !== undefined && Date.now() - atMs < HANDED_IN_MS

export const isRecent = ({ atMs }: Relayed): boolean => Date.now() - atMs <= GIVEN_UP_MS
const isKept = ({ atMs }: Relayed) => Date.now() - atMs <= KEPT_MS
