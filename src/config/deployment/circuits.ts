import { build, profile } from './profile.ts'

/**
 * Where the compiled circuits and their prover lie beside the app. Empty in a build without the ceremony's reference
 * string (docs/circuits.md): whatever needs a circuit proof is then unavailable.
 */
export const CIRCUIT_FILES = profile === 'local' || build.VITE_CIRCUITS ? '/circuits/' : ''
