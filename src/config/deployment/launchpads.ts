import { monadTokens } from './monadTokens.ts'
import { service } from './profile.ts'

export const launchpads = {
  nadFun: service('nadfun', 'https://api.nadapp.net'),
  /** On Monad. The local world places its own contracts at the same addresses. */
  nadFunContracts: {
    V1: {
      LENS: '0x7e78A8DE94f21804F7a17F4E8BF9EC2c872187ea',
      ROUTER: '0x6F6B8F1a20703309951a5127c45B49b1CD981A22',
      DEX_ROUTER: '0x0B79d71AE99528D1dB24A4148b5f4F865cc2b137',
    },
    V2: {
      CURVE: '0x9f3832732923252A21044F21eE6bd87F09514ae4',
      ROUTER: '0x8986C8fD44eb85294A725a7e61AF35E76bA26F91',
      PROTOCOL_MANAGER: '0x71F846A560a4d68F53e5bd34ED084E7992f171C7',
      /** Where a launch sends its creator fee. */
      VAULTS: {
        creator: '0x687f9172D5F4798694811333C5C5696afCF4F6f4',
        lp: '0xA1A5ea7c9490A25E715351Ddc66A7771e1817e66',
        burn: '0x94CFAA4d41AE2336E2a4D8B307c7faf906384C27',
      },
    },
    WMON: monadTokens.WMON,
  } as const,
  pumpFun: service('pumpfun', 'https://frontend-api-v3.pump.fun'),
  /** Builds unsigned trades on pump.fun's curves; the second is asked when the first fails. */
  pumpTradeBuilder: service('pumpportal', 'https://pumpportal.fun'),
  pumpTradeFallback: service('pump-fallback', 'https://public.jupiterapi.com'),
  /** On NEAR. A token's account id is a label in front of one of these. */
  justHoot: {
    v1: 'launchpad.justhoot.near',
    v2: 'v2-launchpad.justhoot.near',
    dao: 'justhoot.sputnik-dao.near',
  },
}
