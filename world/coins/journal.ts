/** Contract state that a failed call leaves as it was. Values are replaced, never changed in place. */
export interface Store<Value> {
  get: (key: string) => Value | undefined
  set: (key: string, value: Value | undefined) => void
  entries: () => [string, Value][]
}

export interface Journal {
  store: <Value>() => Store<Value>
  /** Undoes every write of `work` if it throws. Calls may nest. */
  atomically: <Result>(work: () => Result) => Result
  /** Runs `work` and undoes its writes either way. */
  simulate: <Result>(work: () => Result) => Result
}

/** A contract stops with this reason. Any other error is a fault of the world itself. */
export class Panic extends Error {
  override name = 'Panic'
}

export function createJournal(): Journal {
  const undo: (() => void)[] = []
  let depth = 0

  const run = <Result>(work: () => Result, keep: boolean): Result => {
    const mark = undo.length
    let isKept = false
    depth++
    try {
      const result = work()
      isKept = keep
      return result
    } finally {
      if (!isKept) for (const step of undo.splice(mark).toReversed()) step()
      if (--depth === 0) undo.length = 0
    }
  }

  return {
    atomically: (work) => run(work, true),
    simulate: (work) => run(work, false),
    store: <Value>() => {
      const values = new Map<string, Value>()
      const write = (key: string, value: Value | undefined) => {
        if (value === undefined) values.delete(key)
        else values.set(key, value)
      }
      return {
        get: (key: string) => values.get(key),
        entries: () => [...values],
        set: (key: string, value: Value | undefined) => {
          const before = values.get(key)
          if (depth > 0) undo.push(() => write(key, before))
          write(key, value)
        },
      }
    },
  }
}

/** The reason of a panic; any other error is thrown on. */
export function reasonOf(error: unknown): string {
  if (error instanceof Panic) return error.message
  throw error
}
