import { fees } from './fees.ts'
import { nativeRouters } from './nativeSwaps.ts'
import { routes } from './routes.ts'

/** Whether this build can swap within a network: the fee needs a recipient there, and some routers a key. */
export function canSwapWithin(network: 'algorand' | 'starknet' | keyof typeof fees.native): boolean {
  const { native, algorand, starknet } = fees
  const keys: { [one in typeof network]?: string } = {
    algorand: routes.algorand.key,
    aptos: nativeRouters.panora.key,
  }
  return { ...native, algorand, starknet }[network] !== '' && keys[network] !== ''
}
