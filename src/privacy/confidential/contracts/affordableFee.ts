import { getAddress } from 'viem'
import { getBalance } from 'viem/actions'

import { feeCap, networkFees } from '#chains/evm/networkFees.ts'
import { UserError } from '#lib/UserError.ts'
import { formatHidden } from '#privacy/confidential/formatHidden.ts'
import { protocolT as t } from '#privacy/confidential/protocolTexts.ts'
import { isPasskeyAccount } from '#security/smartAccount/accountReads.ts'

import { monadClient } from './monad.ts'

/**
 * The most that a transaction on Monad costs beside its `value`; `undefined` where a relay pays. Throws when the account
 * can't pay both.
 */
export async function affordableFee(
  address: string,
  { gas, value = 0n }: { gas: bigint; value?: bigint },
): Promise<bigint | undefined> {
  const client = monadClient()
  const [isRelayed, fees, balance] = await Promise.all([
    isPasskeyAccount(address),
    networkFees(client),
    getBalance(client, { address: getAddress(address) }),
  ])
  const fee = isRelayed ? 0n : feeCap(fees) * gas
  if (balance < value + fee)
    throw new UserError(t('feeShort', { amount: formatHidden(value + fee - balance, 18) }))
  // No more is signed than was shown, and the price may rise a little while a proof is made.
  return isRelayed ? undefined : (fee * 5n) / 4n
}
