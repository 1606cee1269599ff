import { type CircuitClient, circuitClient } from '#lib/circuits/circuitClient.ts'

import { CIRCUIT_FILES } from './deployment/circuits.ts'

export const circuits: CircuitClient = circuitClient(CIRCUIT_FILES)
