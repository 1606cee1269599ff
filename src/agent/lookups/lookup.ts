import type { AgentContext } from '#agent/prompt/agentContext.ts'
import type { AgentAction } from '#core/agent/agentAction.ts'
import type { WalletAccount } from '#keyring/core/walletAccount.ts'
import { normalizeAmountText } from '#lib/amounts/amountInput.ts'
import { proposedAmount } from '#lib/amounts/proposedFigure.ts'
import type { RiskFlag } from '#portfolio/scan/core/tokenScan.ts'

/** A read tool. It signs, sends and stores nothing, and its answer is English, for the model. */
export type Lookup = (action: AgentAction, context: AgentContext) => string | Promise<string>

export const NO_ACCOUNT = 'No account is open.'

/** Otherwise the model takes a market that wasn't asked for a token that doesn't exist. */
export const MARKETS_SILENT =
  'Privacy mode is on, so no market service was asked. Tell the user that; do not guess the answer.'

/** Of `coin`: "1,000 MON" is 1000, and "0,5" is 0.5. "$20" is no amount of MON. */
export const plainAmount = (text = '', coin: string): string =>
  normalizeAmountText(proposedAmount(text.replace(/\s/g, ''), coin))

export const isSameSymbol = (a: string, b: string): boolean => a.toLowerCase() === b.trim().toLowerCase()

export const flagsText = (flags: readonly RiskFlag[]): string =>
  flags.map(({ level, label }) => `[${level}] ${label}`).join('; ')

export const hasEvmAddress = ({ evmAddress }: WalletAccount): boolean =>
  evmAddress !== '' && evmAddress !== '0x'
