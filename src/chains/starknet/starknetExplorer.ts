import { starknet } from '#config/deployment/starknet.ts'

export const starknetExplorerTx = (hash: string): string =>
  `${starknet.explorer}/tx/${encodeURIComponent(hash)}`

export const starknetExplorerContract = (address: string): string =>
  `${starknet.explorer}/contract/${encodeURIComponent(address)}`
