import { asList, asNumber, asRecord } from '#lib/asValue.ts'
import { cleanTokenText } from '#lib/format/cleanTokenText.ts'

/** By their numeric id. */
export const EARN_CHAINS: ReadonlyMap<number, string> = new Map([
  [1, 'ethereum'],
  [10, 'optimism'],
  [130, 'unichain'],
  [137, 'polygon'],
  [143, 'monad'],
  [8453, 'base'],
  [42161, 'arbitrum'],
])

export const STRATEGY_CHAINS: readonly number[] = [8453, 42161, 10, 137, 143, 130]

export const USDC_DECIMALS = 6
export const DEFAULT_MINIMUM_USDC = 500

export interface EarnVault {
  readonly name: string
  readonly chainId: number
  /** In percent. */
  readonly apy: number
}

export interface EarnStrategy {
  readonly id: string
  readonly name: string
  readonly status: string
  /** In percent. */
  readonly realizedApy: number | null
  /** What it is worth now, or else what was put in. */
  readonly usd: number | null
  /** The service has seen a deposit. */
  readonly hasMoney: boolean
}

const label = (value: unknown) => cleanTokenText(value, 40)

/** The least deposit in whole USDC; infinite when the service is on none of the strategies' networks. */
export function minimumDepositOf(config: unknown): number {
  const { chains } = asRecord(config)
  if (!Array.isArray(chains)) return DEFAULT_MINIMUM_USDC
  const ours = chains.map(asRecord).filter(({ chainId }) => STRATEGY_CHAINS.includes(Number(chainId)))
  return Math.min(...ours.map(({ minStrategyUsdc }) => asNumber(minStrategyUsdc) ?? Infinity))
}

export function parseVaults(answer: unknown): EarnVault[] {
  return asList(asRecord(answer)['vaults'])
    .map(asRecord)
    .flatMap((vault) => {
      const [chainId, apy] = [asNumber(vault['chainId']), asNumber(vault['apy'])]
      return chainId === null || apy === null ? [] : { name: label(vault['name']), chainId, apy }
    })
}

export function parseStrategy(entry: unknown): EarnStrategy | undefined {
  const { id, name, status, realized_apy, total_value_usdc, capital_usdc } = asRecord(entry)
  if ((typeof id !== 'string' && typeof id !== 'number') || id === '') return undefined
  const units = total_value_usdc === 0 ? null : asNumber(total_value_usdc)
  return {
    id: String(id),
    name: label(name),
    status: label(status),
    realizedApy: asNumber(realized_apy),
    usd: units === null ? asNumber(capital_usdc) : units / 10 ** USDC_DECIMALS,
    hasMoney: units !== null && units > 0,
  }
}

/** One that was only agreed on with the service holds no money, whatever sum it names. */
export const isOpenStrategy = ({ status, hasMoney }: EarnStrategy): boolean =>
  status !== 'closed' && status !== 'deleted' && (hasMoney || status === 'active')

export function averageApy(vaults: readonly EarnVault[]): number | undefined {
  return vaults.length > 0 ? vaults.reduce((sum, { apy }) => sum + apy, 0) / vaults.length : undefined
}
