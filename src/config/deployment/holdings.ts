import { build, profile, service } from './profile.ts'

export const holdings = {
  etherscan: service('etherscan', 'https://api.etherscan.io'),
  /** Asked with when the person has no key of their own. Without one these networks show only known tokens. */
  etherscanKey:
    profile === 'local' ? 'THEWORLDTAKESEVERYKEYOFTHISLENGTHX' : (build.VITE_ETHERSCAN_API_KEY ?? ''),
  /** Explorers that answer as Blockscout does and don't have its name in their address. */
  blockscoutHosts: [/^explorer\.(testnet\.)?arc\.io$/],
}
