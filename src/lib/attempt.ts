/** What `work` gives, or nothing when it throws: for decoders, whose failure is an answer like any other. */
export function attempt<Result>(work: () => Result): Result | undefined {
  try {
    return work()
  } catch {
    return undefined
  }
}
