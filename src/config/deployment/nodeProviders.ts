import { service } from './profile.ts'

/** Node providers that the user reaches with a key of their own. */
export const nodeProviders = {
  helius: service('helius', 'https://mainnet.helius-rpc.com'),
  alchemy: (network: string) => service(`alchemy/${network}`, `https://${network}.g.alchemy.com`),
}
