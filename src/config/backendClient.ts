import { createBackendClient } from '#lib/http/createBackendClient.ts'

import { GATEWAY_BASE, LWS_APP_KEY } from './deployment/backend.ts'

export const backendClient = createBackendClient({ base: GATEWAY_BASE, key: LWS_APP_KEY })
