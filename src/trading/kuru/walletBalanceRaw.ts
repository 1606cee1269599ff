/*
 * Reads what a wallet holds of one token, in atoms, and passes it through `movableRaw`.
 */
import { activeChain } from '#chains/activeChain.ts'
import { readHeld } from '#chains/evm/monadKeeps.ts'
import { movableRaw } from '#core/chains/gasReserve.ts'
import type { Hex } from '#lib/encoding/hex.ts'
import { KURU2_CHAIN, KURU2_NATIVE } from '#portfolio/kuru/core/kuru2Markets.ts'

/** Kuru writes MON as the zero address, the wallet as "native". */
export const walletToken = (token: string): string => (token === KURU2_NATIVE ? 'native' : token)

/**
 * The token is translated before the read, because `readHeld` is given the wallet's name for MON.
 */
export const walletBalanceRaw = async (owner: string, token: string): Promise<bigint> =>
  movableRaw(await readHeld(activeChain(KURU2_CHAIN), owner as Hex, walletToken(token)))
