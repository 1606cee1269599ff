import { notifyManager, queryOptions, useQueryClient } from '@tanstack/react-query'
import { useCallback, useState, useSyncExternalStore } from 'react'

import { normalizeRecipient } from '#core/chains/normalizeRecipient.ts'
import { pollUntil } from '#lib/poll.ts'

import { type Question, type SeenAddress, UNSEEN } from './lookAtAddress.ts'

const SEEN = 'seen-address'
/** So old may be what a review begins with. */
const SEEN_FOR_MS = 60_000
/** After this time nobody has to wait any longer. */
const PATIENCE_MS = 10_000
/** The first pause before asking again. Each is longer than the one before. */
const AGAIN_MS = 500

export interface Look {
  readonly seen: SeenAddress
  /** Nobody has answered these yet, or not in time. */
  readonly open: readonly Question[]
  readonly isSilent: (question: Question) => boolean
  /** By default all that is open or has become old. Ends with the last answer that anybody may wait for, or without one. */
  readonly ask: (asked?: readonly Question[]) => Promise<void>
}

/** What nodes say of an address. Whatever a screen has heard holds while it is open, and it draws anew with each answer. */
export function useSeen(): (to: string, questions: readonly Question[]) => Look {
  const queries = useQueryClient()
  const [openedAt] = useState(() => Date.now())
  useAnswers()

  return (to, questions) => {
    const keyOf = ({ of }: Question) => [SEEN, normalizeRecipient(to), of]
    const saidTo = (question: Question): Partial<SeenAddress> | undefined => {
      const { data, dataUpdatedAt = 0 } = queries.getQueryState<Partial<SeenAddress>>(keyOf(question)) ?? {}
      return dataUpdatedAt > openedAt - SEEN_FOR_MS ? data : undefined
    }
    const raisedBy = (question: Question): readonly Question[] =>
      question.raises?.(saidTo(question) ?? {}) ?? []
    const withRaised = (question: Question): readonly Question[] => [
      question,
      ...raisedBy(question).flatMap(withRaised),
    ]
    const ask = async (asked = questions): Promise<void> => {
      const answers = asked.map(async (question) => {
        await queries.prefetchQuery(answerTo(keyOf(question), question))
        await ask(raisedBy(question))
      })
      await Promise.all(answers.filter((_, at) => asked[at]?.worst))
    }
    const all = questions.flatMap(withRaised)
    return {
      seen: Object.assign({}, UNSEEN, ...all.map(saidTo)) as SeenAddress,
      open: all.filter((question) => !saidTo(question)),
      isSilent: (question) => (queries.getQueryState(keyOf(question))?.errorUpdatedAt ?? 0) > openedAt,
      ask,
    }
  }
}

const answerTo = (queryKey: readonly string[], { ask, of }: Question) =>
  queryOptions({
    queryKey,
    queryFn: async () => {
      const everyMs = ({ rounds }: { rounds: number }) => AGAIN_MS * rounds
      const said = await pollUntil(ask, { timeoutMs: PATIENCE_MS, everyMs })
      if (!said) throw new Error(`No answer of ${of}`)
      return said
    },
    staleTime: SEEN_FOR_MS,
    gcTime: Infinity,
    retry: false,
    // Money leaves the device without a connection, too.
    networkMode: 'always',
  })

/** Draws anew with each answer, and when there was none in time. */
function useAnswers(): void {
  const cache = useQueryClient().getQueryCache()
  const subscribe = useCallback(
    (onChange: () => void) => cache.subscribe(notifyManager.batchCalls(onChange)),
    [cache],
  )
  const count = () =>
    cache
      .findAll({ queryKey: [SEEN] })
      .reduce((sum, { state }) => sum + state.dataUpdateCount + state.errorUpdateCount, 0)
  useSyncExternalStore(subscribe, count)
}
