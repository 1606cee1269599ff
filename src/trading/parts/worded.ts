import { type Failure, isFailure } from '#lib/outcome.ts'

/** Turns an operation's result into the sentence that says it, also when the result comes only after a later lookup. */
export async function worded<Result>(
  work: Result | Failure<Result> | Promise<Result | Failure<Result>>,
  say: (result: Result) => string,
): Promise<string | Failure<string>> {
  const answer = await work
  if (!isFailure<Result>(answer)) return say(answer)
  if (answer.is === 'partial')
    return { ...answer, resume: (onProgress) => worded(answer.resume(onProgress), say) }
  if (answer.is !== 'unsure') return answer
  const checkStatus = async () => {
    const later = await answer.checkStatus()
    return later === undefined ? undefined : worded<Result>(later, say)
  }
  return { ...answer, checkStatus }
}
