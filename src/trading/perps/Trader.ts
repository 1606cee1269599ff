import type { AccountPayer } from '#chains/evm/evmSigner.ts'
import type { KeyringCalls } from '#keyring/protocol.ts'
import type { Fetch } from '#lib/http/serviceFetch.ts'

/** Who signs for a venue, and the way to reach it. */
export interface Trader {
  readonly account: AccountPayer['account']
  readonly keyring: Pick<KeyringCalls, 'signEvmTransaction' | 'signTypedData' | 'signPersonalMessage'>
  readonly fetch?: Fetch
}
