import { toFunctionSelector } from 'viem'

import { causesOf } from '#chains/errorTexts.ts'

/** What the first of these errors that a failure names means. Nodes put its name or selector in many places. */
export function namedRevert<Meaning>(
  failure: unknown,
  errors: Readonly<Record<string, Meaning>>,
): Meaning | undefined {
  const said = causesOf(failure, 6)
    .flatMap(({ message, details, shortMessage }) => [message, details, shortMessage])
    .join('\n')
  const isNamed = (name: string) =>
    said.includes(name) || said.toLowerCase().includes(toFunctionSelector(`${name}()`))
  return Object.entries(errors).find(([name]) => isNamed(name))?.[1]
}
