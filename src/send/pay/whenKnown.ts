import type { Failure } from '#lib/outcome.ts'

interface Sequels<From, To> {
  readonly done: (result: From) => To | Promise<To>
  /** It surely had no effect. */
  readonly failed?: () => Promise<unknown>
}

/** Runs what follows an outcome as soon as it is known: now, at a later lookup, or after a resumed job. */
export async function whenKnown<From extends { readonly is: 'done' }, To>(
  outcome: From | Failure<From>,
  sequels: Sequels<From, To>,
): Promise<To | Failure<To>> {
  if (outcome.is === 'done') return sequels.done(outcome)
  if (outcome.is === 'partial')
    return { ...outcome, resume: async (onProgress) => whenKnown(await outcome.resume(onProgress), sequels) }
  if (outcome.is === 'unsure') {
    const checkStatus = async () => {
      const later = await outcome.checkStatus()
      return later && whenKnown(later, sequels)
    }
    return { ...outcome, checkStatus }
  }
  await sequels.failed?.().catch(() => undefined)
  return outcome
}
