import type { Address } from 'viem'

/** Where the published EIP7702StatelessDeleGator stands on Monad. */
export const DELEGATOR: Address = '0x63c0c19a282a1B52b07dD5a65b58948A07DAE32B'
export const PAY_LINK_ESCROW: Address = '0x7a656c7661722d7061796c696e6b000000000001'
