import { GATEWAY_BASE } from './backend.ts'
import { service } from './profile.ts'

export const exolix = {
  /** Takes no access header. */
  relay: `${GATEWAY_BASE}/exolix/api/v2`,
  /** Unconfirmed. The order's id follows. */
  orderPage: `${service('exolix', 'https://exolix.com')}/transaction/`,
}
