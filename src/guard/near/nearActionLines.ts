import { clipText } from '#guard/core/clipText.ts'
import type { DescriptionLine } from '#guard/core/requestDescription.ts'
import { displayNumber } from '#lib/amounts/displayNumber.ts'
import { asList, asRecord } from '#lib/asValue.ts'

import { readAction, readNearAmount } from './nearActions.ts'

const NEAR_DECIMALS = 24

/** One transaction, action by action, in English like the method names it quotes. Never throws. */
export function nearActionLines(contract: string, actions: unknown): DescriptionLine[] {
  const read = asList(actions).map(describeAction)
  const total = read.reduce((sum, { deposit }) => sum + deposit, 0n)
  return [
    { label: 'Contract', value: contract },
    ...read.flatMap(({ lines }) => lines),
    ...(total > 0n && read.length > 1 ? [{ label: 'Total attached', value: nearText(total) }] : []),
  ]
}

function describeAction(action: unknown): { lines: DescriptionLine[]; deposit: bigint } {
  const { type, params } = readAction(action)
  const unsigned = (value: string) => ({ lines: [{ label: 'Action', value }], deposit: 0n })
  if (type !== 'Transfer' && type !== 'FunctionCall')
    return unsigned(`${clipText(type)} — ZELVAR will refuse this`)
  let deposit: bigint
  try {
    deposit = readNearAmount(params['deposit'])
  } catch (error) {
    return unsigned(`unreadable (${(error as Error).message})`)
  }
  if (type === 'Transfer') return { lines: [{ label: 'Sends', value: nearText(deposit) }], deposit }

  const attaches = deposit > 0n ? ` · attaches ${nearText(deposit)}` : ''
  const lines = [{ label: 'Call', value: clipText(params['methodName']) + attaches }]
  const args =
    typeof asRecord(params['args'])['b64'] === 'string' ? '(binary)' : clipText(params['args'] ?? '', 160)
  if (args !== '' && args !== '{}') lines.push({ label: 'Args', value: args })
  return { lines, deposit }
}

function nearText(yocto: bigint): string {
  return `${displayNumber(yocto, NEAR_DECIMALS).toLocaleString('en-US', { maximumFractionDigits: 6 })} NEAR`
}
