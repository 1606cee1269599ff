// A venue has no hash to look a request up by. So what must not happen twice is written down before it leaves and
// deleted once its end is known. While an entry stands, in whichever tab, no such request is made for that account.

import { tradingKeys } from '#config/storageKeys/trading.ts'
import { asRecord } from '#lib/asValue.ts'
import { type Failure, isFailure } from '#lib/outcome.ts'
import { recordList } from '#lib/recordList.ts'
import { UserError } from '#lib/UserError.ts'

import { perpsT } from './texts.ts'

const KINDS = ['order', 'deposit', 'withdrawal'] as const

export interface Unanswered {
  readonly id: string
  readonly kind: (typeof KINDS)[number]
  /** "NVDA", "$50.00" */
  readonly what: string
  readonly atMs: number
}

/** Whether a thrown request may have been carried out all the same. */
export const mayHaveLanded = (error: unknown): boolean => asRecord(error)['fate'] === 'unsure'

export function unansweredRequests(venue: string, address: string) {
  const list = recordList<Unanswered>({
    key: `${tradingKeys.unanswered}${venue}:${address.toLowerCase()}`,
    keep: 1,
    idOf: ({ id }) => id,
    isItem: (value): value is Unanswered => KINDS.some((kind) => kind === asRecord(value)['kind']),
  })
  const remove = (id: string) => list.change((open) => open.filter((one) => one.id !== id))
  // An entry that stays costs a question; an error here would call a finished request failed.
  const settle = (id: string) => remove(id).catch(() => undefined)

  /** Runs `send` under an entry. A job's late ending and its resumption stay under one too. */
  async function guard<Result>(
    about: Pick<Unanswered, 'kind' | 'what'>,
    send: () => Promise<Result | Failure<Result>>,
  ): Promise<Result | Failure<Result>> {
    const entry = { ...about, id: crypto.randomUUID(), atMs: Date.now() }
    await list.change((open) => (open.length > 0 ? open : [entry]))
    if ((await list.read())[0]?.id !== entry.id) throw new UserError(perpsT('unanswered.first'))
    const follow = async (answer: Result | Failure<Result>): Promise<Result | Failure<Result>> => {
      if (isFailure(answer) && answer.is === 'unsure') {
        const checkStatus = () => answer.checkStatus().then((later) => later && follow(later))
        return { ...answer, checkStatus }
      }
      await settle(entry.id)
      if (!isFailure(answer) || answer.is !== 'partial') return answer
      return { ...answer, resume: (onProgress) => guard(about, () => answer.resume(onProgress)) }
    }
    return send().then(follow, async (error: unknown) => {
      if (!mayHaveLanded(error)) await settle(entry.id)
      throw error
    })
  }

  return { guard, remove, read: async () => (await list.read())[0] ?? null }
}
