import { useQuery } from '@tanstack/react-query'

import { activeChain } from '#chains/activeChain.ts'
import { MONAD_LSTS } from '#portfolio/core/monadLsts.ts'

import { apyLabel } from './core/measureYield.ts'
import type { StakeOption } from './core/stakeOptions.ts'
import { readVaultYield, type VaultYield } from './vaultReads.ts'

async function readMonadYields(): Promise<Record<string, VaultYield | undefined>> {
  const monad = activeChain('monad')
  const yields = MONAD_LSTS.map(
    async (vault) => [vault.symbol, await readVaultYield(monad, vault).catch(() => undefined)] as const,
  )
  return Object.fromEntries(await Promise.all(yields))
}

/** An option's yield as measured from its vault's share price, once that is known. */
export function useStakeYields(): (option: StakeOption) => string | undefined {
  const { data } = useQuery({ queryKey: ['monad-lst-yields'], queryFn: readMonadYields, staleTime: 600_000 })
  return ({ lstSymbol }) => apyLabel(data?.[lstSymbol]?.apy, data?.[lstSymbol]?.windowSeconds)
}
