import { backend } from './deployment/backend.ts'
import { coinNodes } from './deployment/coinNodes.ts'
import { cosmos } from './deployment/cosmos.ts'
import { explorers } from './deployment/explorers.ts'
import { fees } from './deployment/fees.ts'
import { holdings } from './deployment/holdings.ts'
import { installs } from './deployment/installs.ts'
import { launchpads } from './deployment/launchpads.ts'
import { market } from './deployment/market.ts'
import { names } from './deployment/names.ts'
import { networks } from './deployment/networks.ts'
import { nodeProviders } from './deployment/nodeProviders.ts'
import { passkeyBackups } from './deployment/passkeyBackups.ts'
import { pictures } from './deployment/pictures.ts'
import { quantus } from './deployment/quantus.ts'
import { smartAccounts } from './deployment/smartAccounts.ts'
import { zcash } from './deployment/zcash.ts'

/**
 * Every host, key, contract address and fee recipient of this build, one file a room. An empty value means that the
 * feature says it is unavailable. A room adds its file beside the others and one line here.
 */
export const deployment = {
  backend,
  coinNodes,
  cosmos,
  explorers,
  fees,
  holdings,
  installs,
  launchpads,
  market,
  names,
  networks,
  nodeProviders,
  passkeyBackups,
  pictures,
  quantus,
  smartAccounts,
  zcash,
}
