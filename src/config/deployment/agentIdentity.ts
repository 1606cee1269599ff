import { profile } from './profile.ts'

type Address = `0x${string}`

const isLocal = profile === 'local'

export const VERIFY_ROUTE = '/verify'
export const AGENT_ROUTE = '/agent'

export const IDENTITY_REGISTRY: Address = '0x8004A169FB4a3325136EB29fA0ceB6D2e539a432'
export const REPUTATION_REGISTRY: Address = '0x8004BAa17C55a88189AE136b182e5fdA19dE9b63'

/** ZELVAR's own agent. It isn't registered in public yet: while it is 0, no receipt can be anchored. */
export const WALLET_AGENT_ID: bigint = isLocal ? 8004n : 0n

/** When the agent was registered: no feedback is older. */
export const REGISTRY_START_BLOCK = 0n
/** Empty while it isn't known. */
export const AGENT_REGISTRATION_TX: Address | '' = ''

/** Reports whether the published manual is the pinned one (`world/agentIdentity`). Not deployed in public. */
export const ATTESTATION_CONTRACT: Address | '' = isLocal ? '0x7a656c7661722d61747465737400000000000001' : ''
