/*
 * Gives a chain id its colour, and a grey where the id is missing or unlisted.
 */
import { networkFacts } from '#config/deployment/networks.ts'

const CHAIN_COLORS: Readonly<Record<string, string>> = {
  ...networkFacts(({ color }) => color),
  ton: '#0098ea',
}

export function chainColor(chainId: string | undefined): string {
  return (chainId && CHAIN_COLORS[chainId]) || '#6b6b7b'
}
