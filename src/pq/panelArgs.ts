import type { SendPrefill } from '#app/session/sendRequest.ts'

import type { PqbtcSendRequest } from './bitcoin/PqbtcSendRequest.ts'

declare module '#app/navigation/PanelArgs.ts' {
  interface PanelArgs {
    pqbtc: { request?: PqbtcSendRequest | undefined }
    pqsend: { initial?: SendPrefill | undefined }
  }
}
