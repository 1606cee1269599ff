import { useQuery } from '@tanstack/react-query'
import { getAddress } from 'viem'

import { activeChain } from '#chains/activeChain.ts'
import { LIQUIDITY_CHAIN } from '#config/deployment/liquidity.ts'
import type { WalletAccount } from '#keyring/core/walletAccount.ts'

import { lbPositions } from './lbReads.ts'

export const LB_POSITIONS = 'lb-positions'

/** One query for the card and the panel. It rests for an account without an EVM address. */
export function useLbPositions({ evmAddress }: WalletAccount, enabled = true) {
  return useQuery({
    queryKey: [LB_POSITIONS, evmAddress],
    queryFn: () => lbPositions(activeChain(LIQUIDITY_CHAIN), getAddress(evmAddress)),
    enabled: enabled && Boolean(evmAddress),
    staleTime: 60_000,
    retry: false,
  })
}
