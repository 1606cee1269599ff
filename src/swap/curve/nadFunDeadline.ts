import { activeChain } from '#chains/activeChain.ts'
import { nowSeconds } from '#chains/evm/nowSeconds.ts'

/** Ten minutes from now, also on a device whose clock is slow. */
export const nadFunDeadline = async (seconds = 600): Promise<bigint> =>
  BigInt((await nowSeconds(activeChain('monad'))) + seconds)
