import { activeChain } from '#chains/activeChain.ts'
import { readTokenBalance } from '#chains/evm/tokenReads.ts'
import { KURU2_CHAIN, KURU2_NATIVE } from '#portfolio/kuru/core/kuru2Markets.ts'

/** Kuru writes MON as the zero address, the wallet as "native". */
export const walletToken = (token: string): string => (token === KURU2_NATIVE ? 'native' : token)

export const walletBalanceRaw = (owner: string, token: string): Promise<bigint> =>
  readTokenBalance(activeChain(KURU2_CHAIN), owner, walletToken(token))
