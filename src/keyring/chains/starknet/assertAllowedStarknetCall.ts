import { type StarknetCall, toFelt } from '#core/chains/starknet/starknetTransaction.ts'
import { identifierText } from '#lib/format/identifierText.ts'
import { UserError } from '#lib/UserError.ts'

/** Where the wallet's swaps on Starknet run. */
const EXCHANGE = 0x04270219d365d6b017231b52e92b3fb5d7c8378b05e9abc97724537a80e93b0fn
/** Which word of a swap says who gets the result. */
const BENEFICIARY = 8

/** An account on Starknet obeys every call that it signs, so only those are signed that the wallet itself makes. */
export function assertAllowedStarknetCall({ to, entrypoint, calldata }: StarknetCall, own: string): void {
  const isWord = (place: number, value: bigint) => toFelt(calldata[place] ?? '') === value
  switch (entrypoint) {
    case 'transfer':
      if (calldata.length !== 3) throw new UserError('Refusing to sign: malformed transfer')
      return
    case 'approve':
      if (calldata.length !== 3 || !isWord(0, EXCHANGE))
        throw new UserError('Refusing to sign: approval to an unknown spender')
      return
    case 'multi_route_swap':
      if (toFelt(to) !== EXCHANGE) throw new UserError('Refusing to sign: swap on an unknown contract')
      if (calldata.length < 11 || !isWord(BENEFICIARY, BigInt(own)))
        throw new UserError('Refusing to sign: the swap pays someone else')
      return
    default:
      throw new UserError(`Refusing to sign: unsupported Starknet call "${identifierText(entrypoint)}"`)
  }
}
