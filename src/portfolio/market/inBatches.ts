const MOST_ADDRESSES = 30

/** A portion that fails is left out. */
export async function inBatches<Answer>(
  addresses: readonly string[],
  ask: (batch: readonly string[]) => Promise<Answer>,
  size = MOST_ADDRESSES,
): Promise<Answer[]> {
  const answers: Answer[] = []
  for (let from = 0; from < addresses.length; from += size) {
    try {
      answers.push(await ask(addresses.slice(from, from + size)))
    } catch {
      // The next portion may get through.
    }
  }
  return answers
}
