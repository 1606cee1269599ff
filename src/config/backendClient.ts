import { createBackendClient } from '#lib/http/createBackendClient.ts'

import { GATEWAY_BASE, LWS_APP_KEY } from './deployment/backend.ts'

/** Requests to the app's own backend that carry its access header. */
export const backendClient = createBackendClient({ base: GATEWAY_BASE, key: LWS_APP_KEY })
