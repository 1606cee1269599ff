import type { AgentContext } from '#agent/prompt/agentContext.ts'
import type { AgentAction } from '#core/agent/agentAction.ts'
import type { WalletAccount } from '#keyring/core/walletAccount.ts'
import { normalizeAmountText } from '#lib/amounts/amountInput.ts'
import type { RiskFlag } from '#portfolio/scan/core/tokenScan.ts'

/** A read tool. It signs, sends and stores nothing, and its answer is English, for the model. */
export type Lookup = (action: AgentAction, context: AgentContext) => string | Promise<string>

export const NO_ACCOUNT = 'No account is open.'

/** Without it, a market that wasn't asked would read as a token that doesn't exist. */
export const MARKETS_SILENT =
  'Privacy mode is on, so no market service was asked. Tell the user that; do not guess the answer.'

/** "$1,000" is 1000, and "0,5" is 0.5. */
export function plainAmount(text = ''): string {
  const bare = text.replace(/[$\s]/g, '')
  return normalizeAmountText(bare) || bare
}

export const isSameSymbol = (a: string, b: string): boolean => a.toLowerCase() === b.trim().toLowerCase()

export const flagsText = (flags: readonly RiskFlag[]): string =>
  flags.map(({ level, label }) => `[${level}] ${label}`).join('; ')

export const hasEvmAddress = ({ evmAddress }: WalletAccount): boolean =>
  evmAddress !== '' && evmAddress !== '0x'
