import { service } from './profile.ts'

/** Where new tokens begin, before they have a pool. */
export const launchpads = {
  nadFun: service('nadfun', 'https://api.nadapp.net'),
}
