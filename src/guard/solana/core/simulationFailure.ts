export interface SimulationFailure {
  readonly is: 'insufficient' | 'slippage' | 'reverted' | 'program' | 'bridge'
  /** A program's own, of the last two. */
  readonly words?: string
}

/** An Anchor program's own error text. Any program can log one, so only a short run of plain words is repeated. */
const PROGRAM_ERROR = /Error Message: ([\w ,'%-]{1,80})(?:\.|$)/m

/** Why a simulation failed, from its logs. */
export function simulationFailure(logs: readonly string[]): SimulationFailure {
  const text = logs.join('\n')
  const words = PROGRAM_ERROR.exec(text)?.[1]?.toLowerCase()
  if (words) return { is: /slippage|amount in|minimum/.test(words) ? 'bridge' : 'program', words }
  if (/insufficient ?(?:lamports|funds)/i.test(text)) return { is: 'insufficient' }
  return { is: /slippage/i.test(text) ? 'slippage' : 'reverted' }
}
