import { isAddress, zeroAddress } from 'viem'

import { isHexAddress } from '#core/chains/evm/isHexAddress.ts'

export type PqRecipientFault = 'typo' | 'badAddress' | 'itself' | 'otherNetwork' | 'contract'

/** What speaks against paying an address from a post-quantum account; nothing while the field is empty. */
export function pqRecipientFault(
  text: string,
  known: {
    /** The paying account. */
    readonly own: string
    /** The same person's account for the other network: on this one, nobody can open it. */
    readonly elsewhere: string | undefined
    /** The contract of what is sent; "native" has none. */
    readonly sent: string
  },
): PqRecipientFault | undefined {
  const to = text.trim()
  if (to === '') return undefined
  if (!isHexAddress(to)) return 'badAddress'
  // Written in one case throughout, it carries no checksum.
  const isShouted = to.slice(2) === to.slice(2).toUpperCase()
  if (!isShouted && !isAddress(to)) return 'typo'
  const is = (other: string | undefined) => other?.toLowerCase() === to.toLowerCase()
  if (is(zeroAddress)) return 'badAddress'
  if (is(known.own)) return 'itself'
  if (is(known.elsewhere)) return 'otherNetwork'
  return is(known.sent) ? 'contract' : undefined
}
