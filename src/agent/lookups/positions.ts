import type { AgentContext } from '#agent/prompt/agentContext.ts'
import { figure, worth } from '#agent/prompt/figures.ts'
import { near } from '#config/deployment/near.ts'
import { HYPERLIQUID_ENABLED } from '#config/deployment/venueSwitches.ts'
import { withTimeout } from '#lib/withTimeout.ts'

import { aavePositionsText } from './aavePositionsText.ts'
import { hyperliquidPositionsText } from './hyperliquidPositionsText.ts'
import { type Lookup, hasEvmAddress } from './lookup.ts'

interface Venue {
  /** As the model is told when it can't be read: "Aave". */
  name: string
  read: (address: string) => Promise<string>
}

const VENUES: readonly Venue[] = [
  { name: 'Aave', read: aavePositionsText },
  ...(HYPERLIQUID_ENABLED ? [{ name: 'Hyperliquid perps', read: hyperliquidPositionsText }] : []),
]

const LIQUID_STAKING_SYMBOLS = [
  'GMON',
  'APRMON',
  'SHMON',
  'JITOSOL',
  'MSOL',
  'INF',
  'STNEAR',
  'STETH',
  'WSTETH',
]

const ELSEWHERE =
  'Kuru resting orders, LP positions, Morpho/Euler vaults and tokenized stocks are on Trade → Positions; propose the open tool with screen=positions to show them.'

export const lookUp: Lookup = async (_, context) => {
  const { account } = context
  if (!account || !hasEvmAddress(account))
    return 'No EVM account is open, so there are no Monad positions to read.'
  const venues = await Promise.all(
    VENUES.map(({ name, read }) =>
      withTimeout(read(account.evmAddress), 9_000, `${name}: could not be read right now.`),
    ),
  )
  return [...venues, liquidStaking(context), ELSEWHERE].join('\n\n')
}

function liquidStaking({ portfolio, holdings = [] }: AgentContext): string {
  const lines = [
    ...(portfolio?.rows ?? [])
      .filter(({ ui, token }) => ui > 0 && LIQUID_STAKING_SYMBOLS.includes(token.symbol.toUpperCase()))
      .map(
        ({ ui, token, chainName, usd }) => `- ${figure(ui, 4)} ${token.symbol} on ${chainName}${worth(usd)}`,
      ),
    ...holdings.flatMap(({ nearToken, amount, usd }) =>
      nearToken?.contractId === near.metaPool && amount
        ? [`- ${figure(amount, 4)} stNEAR on NEAR${worth(usd)}`]
        : [],
    ),
  ]
  return lines.length > 0 ? ['Liquid staking:', ...lines].join('\n') : 'Liquid staking: none held.'
}
