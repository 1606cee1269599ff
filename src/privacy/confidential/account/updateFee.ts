import { getAddress } from 'viem'
import { getBalance } from 'viem/actions'

import { feeCap, networkFees } from '#chains/evm/networkFees.ts'
import { UserError } from '#lib/UserError.ts'
import { monadClient } from '#privacy/confidential/contracts/monad.ts'
import { formatHidden } from '#privacy/confidential/formatHidden.ts'
import { protocolT as t } from '#privacy/confidential/protocolTexts.ts'
import { isPasskeyAccount } from '#security/smartAccount/accountReads.ts'

/** A proof's calldata alone costs nine of the thirteen million. */
const UPDATE_GAS = { large: 13_000_000n, small: 3_500_000n }

/** `undefined` where a relay pays. Throws before seconds of proving when the account can't. */
export async function updateFee(
  address: string,
  { isLarge }: { isLarge: boolean },
): Promise<bigint | undefined> {
  if (await isPasskeyAccount(address)) return undefined
  const client = monadClient()
  const [fees, balance] = await Promise.all([
    networkFees(client),
    getBalance(client, { address: getAddress(address) }),
  ])
  const fee = feeCap(fees) * UPDATE_GAS[isLarge ? 'large' : 'small']
  if (balance < fee) throw new UserError(t('feeShort', { amount: formatHidden(fee - balance, 18) }))
  return fee
}
