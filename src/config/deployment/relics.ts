import { profile } from './profile.ts'

type Address = `0x${string}`

const isLocal = profile === 'local'

/**
 * Holds tokens for hidden owners on Monad (`world/contracts/relics`), and the verifier that it has to name. Not
 * deployed in public yet: no address means no vault.
 */
export const cindreval: Address | '' = isLocal ? '0x7a656c7661722D72656c69637300000000000001' : ''
export const cindrevalVerifier: Address | '' = isLocal ? '0x9Cc48CE9b85d2817471EeaB85ae4D83cBC2a4259' : ''
