import { monadTokens } from './monadTokens.ts'
import { PERMIT2_ADDRESS } from './routes.ts'

export const LIQUIDITY_CHAIN = 'monad'

/** LFJ's Liquidity Book. */
export const LB_FACTORY = '0xb43120c4745967fa9b93E79C149E66B0f2D6Fe0c'
export const LB_ROUTER = '0x18556DA13313f3532c54711497A8FedAC273220E'
export const WMON_ADDRESS = monadTokens.WMON
/** Bins on each side of a pool's active one. */
export const BIN_SCAN_WINDOW = 100

export const V4_CONTRACTS = {
  positionManager: '0x5b7ec4a94ff9bedb700fb82ab09d5846972f4016',
  stateView: '0x77395f3b2e73ae90843717371294fa97cc419d64',
  permit2: PERMIT2_ADDRESS,
} as const
