import { service } from './profile.ts'

export const coinNodes = {
  /** The light-wallet server of earlier versions. Settings that still name it move to the present one. */
  formerMoneroLws: 'https://api.mymonero.com:8443',
  moneroNode: service('monero-node', 'https://xmr-node.cakewallet.com:18081'),
  zcashExplorer: service('zcash-explorer', 'https://api.blockchair.com/zcash'),
}
