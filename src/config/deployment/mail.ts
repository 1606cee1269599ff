import { profile } from './profile.ts'

/**
 * Files mail, pairing envelopes, stealth announcements and password vaults (`world/contracts/ZelvarMail.sol`). Not
 * deployed in public yet; while it is empty, these are unavailable.
 */
export const mail: { readonly contract: `0x${string}` | '' } = {
  contract: profile === 'local' ? '0x7a656c7661722d6d61696c000000000000000001' : '',
}
