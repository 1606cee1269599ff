import { service } from './profile.ts'

/** Where the settings of the privacy coins point until the user changes them. */
export const coinNodes = {
  /** The light-wallet server of earlier versions. Settings that still name it move to the present one. */
  formerMoneroLws: 'https://api.mymonero.com:8443',
  moneroNode: service('monero-node', 'https://xmr-node.cakewallet.com:18081'),
  zcashExplorer: service('zcash-explorer', 'https://api.blockchair.com/zcash'),
}
