import { monad } from '#chains/evm/monad.ts'
import { readTokenBalance } from '#chains/evm/tokenReads.ts'
import { displayNumber } from '#lib/amounts/displayNumber.ts'

export const readWei = (address: string): Promise<bigint> => readTokenBalance(monad(), address, 'native')

export const inMon = (wei: bigint): number => displayNumber(wei, 18)
