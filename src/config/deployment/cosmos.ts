import { service } from './profile.ts'

export const cosmos = {
  cosmoshub: service('cosmoshub', 'https://cosmos-rest.publicnode.com'),
  osmosis: service('osmosis', 'https://osmosis-rest.publicnode.com'),
  celestia: service('celestia', 'https://celestia-rest.publicnode.com'),
  dydx: service('dydx', 'https://dydx-rest.publicnode.com'),
  injective: service('injective', 'https://injective-rest.publicnode.com'),
}
