import { monadTokens } from './monadTokens.ts'
import { profile } from './profile.ts'

type Address = `0x${string}`

const isLocal = profile === 'local'

/**
 * Hidden balances on Monad: one registry for each protocol version (`world/contracts/confidential`). While an address
 * is empty, its version isn't offered.
 */
export const confidentialRegistries: Readonly<Record<1 | 2 | 3, Address | ''>> = {
  1: isLocal ? '0x7a656c7661722d636f6e66000000000000000001' : '',
  2: isLocal ? '0x7a656c7661722d636f6e66000000000000000002' : '',
  3: isLocal ? '0x7a656c7661722d636f6e66000000000000000003' : '',
}

export const confidentialTokens = {
  usdc: monadTokens.USDC,
  wmon: monadTokens.WMON,
} as const satisfies Record<string, Address>

/** Version 3's wrappers of the tokens that the screens offer. The registry is not asked about these. */
export const KNOWN_V3_WRAPPERS: readonly { readonly token: Address; readonly wrapper: Address }[] = isLocal
  ? [
      { token: confidentialTokens.usdc, wrapper: '0x51c025a232E5d2d28066f33bAa32716a851ED324' },
      { token: confidentialTokens.wmon, wrapper: '0xBB32AAc78050108Fd0e12aaB1f7626cB9af67d58' },
    ]
  : []
