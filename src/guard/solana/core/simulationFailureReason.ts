import { sentence } from './sentences.ts'

/** An Anchor program's own error text. Any program can log one, so only a short run of plain words is repeated. */
const PROGRAM_ERROR = /Error Message: ([\w ,'%-]{1,80})(?:\.|$)/m

/** Why a simulation failed, from its logs. */
export function simulationFailureReason(logs: readonly string[]): string {
  const text = logs.join('\n')
  const words = PROGRAM_ERROR.exec(text)?.[1]?.toLowerCase()
  if (words)
    return /slippage|amount in|minimum/.test(words)
      ? sentence('sim.bridge', { message: words })
      : sentence('sim.program', { words })
  if (/insufficient (?:lamports|funds)/i.test(text)) return sentence('sim.insufficient')
  return sentence(/slippage/i.test(text) ? 'sim.slippage' : 'sim.reverted')
}
