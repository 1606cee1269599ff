import { toFunctionSelector } from 'viem'

import { causesOf } from '#chains/errorTexts.ts'

/** The first of these custom errors that a failure names, in words or by its selector. Nodes put them in many places. */
export function namedRevert<Name extends string>(failure: unknown, names: readonly Name[]): Name | undefined {
  const said = causesOf(failure, 6)
    .flatMap(({ message, details, shortMessage }) => [message, details, shortMessage])
    .join('\n')
  return names.find(
    (name) => said.includes(name) || said.toLowerCase().includes(toFunctionSelector(`${name}()`)),
  )
}
