import { affordableFee, lookAtFee } from '#privacy/confidential/contracts/affordableFee.ts'

/** No less than any update takes: a dearer one isn't signed. A STARK's calldata alone costs nine million. */
const UPDATE_GAS = { large: 12_000_000n, small: 5_500_000n }

/** `besides` is the gas of what goes before it. `undefined` where a relay pays. Throws when the account can't. */
export function updateFee(
  address: string,
  { isLarge, besides = 0n }: { isLarge: boolean; besides?: bigint },
): Promise<bigint | undefined> {
  return affordableFee(address, { gas: UPDATE_GAS[isLarge ? 'large' : 'small'] + besides })
}

/** What the account lacks for the next update, after a deposit of `value` in the network's coin if there is one. */
export async function missingForUpdate(
  address: string,
  { isLarge, besides = 0n, value = 0n }: { isLarge: boolean; besides?: bigint; value?: bigint },
): Promise<bigint> {
  const gas = UPDATE_GAS[isLarge ? 'large' : 'small'] + besides
  return (await lookAtFee(address, { gas, value })).missing
}
