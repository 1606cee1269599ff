import { createBackendClient } from '#lib/http/createBackendClient.ts'

import { backend } from './deployment/backend.ts'

/** Requests to the app's own backend that carry its access header. */
export const backendClient = createBackendClient(backend)
