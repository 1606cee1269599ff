import { profile, service } from './profile.ts'

const LOCAL_LAUNCHPAD = '0x6e61642e66756e00000000000000000000000001'

/** Where new tokens begin, before they have a pool. */
export const launchpads = {
  nadFun: service('nadfun', 'https://api.nadapp.net'),
  pumpFun: service('pumpfun', 'https://frontend-api-v3.pump.fun'),
  /**
   * The contracts that know how far a token has come. No published list confirms their public addresses yet; until
   * somebody sets them, that is left out.
   */
  nadFunContracts: {
    v1Lens: '',
    v2Curve: profile === 'local' ? LOCAL_LAUNCHPAD : '',
    v2Router: profile === 'local' ? LOCAL_LAUNCHPAD : '',
  },
}
