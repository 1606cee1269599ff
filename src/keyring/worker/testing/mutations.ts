/*
 * Makes altered copies of a request for tests. It lists the path of every value inside the
 * request, then for each copy picks a path and puts a variant of the value there. The picks come
 * from one generator with a fixed seed, so adding or reordering a draw changes the copies that
 * follow. The request needs at least one property, or there is no path to pick.
 */
import { randomOf } from '#lib/randomOf.ts'

type Path = readonly (string | number)[]

/**
 * Copies of a valid request with one value changed in each, the same ones on every run: what a page that was tricked
 * might ask for instead.
 */
export function mutations<Request extends object>(request: Request, count = 120): Request[] {
  const numbers = randomOf(7)
  const random = (below: number) => Math.floor(numbers() * below)
  const pick = <Item>(items: readonly Item[]) => items[random(items.length)] as Item
  const places = pathsOf(request)
  return Array.from({ length: count }, () => {
    const copy = structuredClone(request)
    const path = pick(places)
    // Walks to the object that holds the value: for the path a, b this is copy.a, and b is the key
    // to set.
    const parent = path.slice(0, -1).reduce<unknown>((value, key) => Reflect.get(value as object, key), copy)
    const key = path.at(-1) as string
    const value: unknown = Reflect.get(parent as object, key)
    Reflect.set(parent as object, key, pick(variants(value, random)))
    return copy
  })
}

function pathsOf(value: unknown, path: Path = []): Path[] {
  if (typeof value !== 'object' || value === null || value instanceof Uint8Array) return [path]
  const below = Object.entries(value).flatMap(([key, item]) => pathsOf(item, [...path, key]))
  // Containers count as places too, so a whole nested object can be replaced. For { a: { b: 1 } }
  // the paths are [a] and [a, b]; the request itself has none.
  return path.length > 0 ? [path, ...below] : below
}

function variants(value: unknown, random: (below: number) => number): unknown[] {
  if (typeof value === 'bigint')
    return [value + 1n, value - 1n, value * 10n, value / 2n, 0n, -value, value + 2n ** 32n, value + 2n ** 64n]
  if (typeof value === 'number')
    return [value + 1, value - 1, 0, -1, value + 0.5, value + 2 ** 32, Number.NaN]
  if (typeof value === 'string') {
    const at = random(value.length)
    const letter = value.charAt(random(value.length))
    // The substitution fills four of the nine entries, so it is picked more often than any other
    // change.
    return [
      ...Array.from({ length: 4 }, () => value.slice(0, at) + letter + value.slice(at + 1)),
      value.slice(0, at) + value.slice(at + 2),
      value.slice(0, at) + letter + letter + value.slice(at),
      value.toUpperCase(),
      `${value} `,
      '',
    ]
  }
  if (Array.isArray(value)) {
    const items: unknown[] = value
    const one = items[random(items.length)]
    return [[...items, one], items.slice(1), items.toReversed(), items.map(() => one), []]
  }
  return [undefined]
}
