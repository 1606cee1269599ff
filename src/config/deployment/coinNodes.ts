import { service } from './profile.ts'

export const coinNodes = {
  /** Earlier versions' server. Settings that still name it move to the present one. */
  formerMoneroLws: 'https://api.mymonero.com:8443',
  moneroNode: service('monero-node', 'https://xmr-node.cakewallet.com:18081'),
  zcashExplorer: service('zcash-explorer', 'https://api.blockchair.com/zcash'),
}
