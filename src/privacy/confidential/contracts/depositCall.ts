import { encodeFunctionData, isAddressEqual } from 'viem'
import { readContract } from 'viem/actions'

import type { EvmCall } from '#chains/evm/examineCall.ts'
import { monadPublicClient } from '#chains/evm/monad.ts'
import { feeV2 } from '#core/privacy/confidential/confidentialProtocol.ts'
import type { Hex } from '#lib/encoding/hex.ts'
import { UserError } from '#lib/UserError.ts'
import type { Deposit } from '#privacy/confidential/ConfidentialVersion.ts'
import { protocolT as t } from '#privacy/confidential/protocolTexts.ts'

import { wrapperV3Abi } from './confidentialAbis.ts'
import { v1KeyOf, v2Registration, v3Registration } from './registrations.ts'

/** All versions take public money in alike. */
export async function depositCall(
  version: 1 | 2 | 3,
  payer: Hex,
  wrapper: Hex,
  { token, amount, native, to = payer }: Deposit,
): Promise<EvmCall> {
  const registration = version === 3 ? await v3Registration(to) : null
  const isKnown =
    registration !== null || (version !== 3 && (await (version === 1 ? v1KeyOf : v2Registration)(to)))
  if (!isKnown) throw new UserError(t(isAddressEqual(to, payer) ? 'turnOnFirst' : 'depositorOff'))
  if (version === 3) {
    const bearer = registration?.bearer
    if (bearer && !isAddressEqual(bearer.token, token)) throw new UserError(t('otherToken'))
    const floor = bearer?.floor ?? (await minDeposit(wrapper, to))
    if (amount - feeV2(amount) < floor) throw new UserError(t('tooSmall'))
  }
  const abi = wrapperV3Abi
  return native
    ? {
        to: wrapper,
        value: amount,
        data: encodeFunctionData({ abi, functionName: 'depositNative', args: [to] }),
      }
    : { to: wrapper, data: encodeFunctionData({ abi, functionName: 'deposit', args: [to, amount] }) }
}

const minDeposit = (wrapper: Hex, to: Hex): Promise<bigint> =>
  readContract(monadPublicClient(), {
    address: wrapper,
    abi: wrapperV3Abi,
    functionName: 'minDeposit',
    args: [to],
  })
