import { profile } from './profile.ts'

/** While it is empty, wallets have no such backup. */
export const passkeyBackups = {
  contract: profile === 'local' ? '0x7a656c7661722d6261636b757000000000000001' : '',
}
