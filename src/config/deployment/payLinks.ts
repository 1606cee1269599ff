import { profile } from './profile.ts'

export const PAY_ROUTE = '/pay'

/**
 * Holds the money of pay links (`world/contracts/PayLinkEscrow.sol`). Not deployed in public yet; while it is empty, no
 * link can be made or claimed.
 */
export const PAYLINK_ESCROW: `0x${string}` | '' =
  profile === 'local' ? '0x7a656c7661722d7061796c696e6b000000000001' : ''
