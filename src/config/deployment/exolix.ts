import { GATEWAY_BASE } from './backend.ts'
import { service } from './profile.ts'

/** The instant exchange for coins that no other route carries. */
export const exolix = {
  /** The backend's relay of its API. It takes no access header. */
  relay: `${GATEWAY_BASE}/exolix/api/v2`,
  /** Unconfirmed. The order's id follows. */
  orderPage: `${service('exolix', 'https://exolix.com')}/transaction/`,
}
