import { service } from './profile.ts'

/** Where the settings of the privacy coins point until the user changes them. */
export const coinNodes = {
  moneroNode: service('monero-node', 'https://xmr-node.cakewallet.com:18081'),
  zcashExplorer: service('zcash-explorer', 'https://api.blockchair.com/zcash'),
}
