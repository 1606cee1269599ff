import { estimateGas, getBlockNumber } from 'viem/actions'

import type { AccountPayer } from '#chains/evm/evmSigner.ts'
import { PLAIN_TRANSFER_GAS } from '#chains/evm/examineCall.ts'
import type { EvmOutcome } from '#chains/evm/followCall.ts'
import { mayLand } from '#chains/evm/nextNonce.ts'
import { nativePayment } from '#chains/evm/nativePayment.ts'
import { type SendCall, sendCall } from '#chains/evm/sendCall.ts'
import { monadChain, monadClient } from '#chains/mail/monadChain.ts'
import type { PaidOut } from '#chains/payments.ts'
import { sendingT } from '#chains/texts.ts'
import type { ChainDescriptor } from '#core/chains/chains.ts'
import { WITHDRAW_GAS_CAP } from '#core/social/limits.ts'
import type { Fees } from '#core/social/transactionFields.ts'
import type { Hex } from '#lib/encoding/hex.ts'
import { unsent } from '#lib/outcome.ts'
import { pause } from '#lib/pause.ts'
import { UserError } from '#lib/UserError.ts'

import { guardedFees } from './guardedFees.ts'
import type { Persona } from './Persona.ts'
import { personaAddress, personaBalance } from './personaAddress.ts'
import { type SendOptions, sendAsPersona } from './sendAsPersona.ts'
import { t } from './texts.ts'

/** As the list of payments has it: money put in, and no recipient to pay again. A persona's key moves no tokens. */
export const funding = (address: Hex, valueWei: bigint): PaidOut => ({
  ...nativePayment(monadChain(), address, valueWei),
  use: 'topUp',
})

/** Gas money for a persona. The transfer links the wallet to the persona for anybody to see. */
export function fundPersona(
  payer: AccountPayer,
  address: Hex,
  valueWei: bigint,
  options: SendOptions & Pick<SendCall, 'mostFee'> = {},
): Promise<EvmOutcome> {
  return sendCall({
    ...options,
    ...payer,
    chain: monadChain(),
    call: { to: address, value: valueWei },
    record: funding(address, valueWei),
  })
}

/** Throws while another transaction of the persona may land: its fee would be missing in a payment of everything. */
export async function assertSettled(chain: ChainDescriptor, from: Hex): Promise<void> {
  if (await mayLand(chain, from, () => true))
    throw new UserError(sendingT('onceOpen'), { code: 'earlier-open' })
}

/** Sends all that a persona has. What the fee's ceiling didn't take stays behind. */
export async function withdrawPersona(
  persona: Persona,
  to: Hex,
  options: SendOptions = {},
): Promise<EvmOutcome> {
  const { keyring, accountId, persona: number } = persona
  let call: { to: Hex; value: bigint; gas: bigint }
  let fees: Fees
  try {
    const from = await personaAddress(persona)
    await assertSettled(monadChain(), from)
    // The balance may still miss what has just landed.
    await waitBlocks(4)
    const [gas, offered, balance] = await Promise.all([
      transferGas(from, to),
      guardedFees(),
      personaBalance(from),
    ])
    fees = offered
    call = { to, gas, value: balance - gas * fees.maxFeePerGas }
    if (call.value <= 0n) throw new UserError(t('nothingToWithdraw'))
  } catch (error) {
    return unsent(error)
  }
  return sendAsPersona(persona, {
    ...options,
    call,
    fees,
    sign: (transaction) => keyring.signSocialWithdraw(accountId, number, transaction),
  })
}

/** A wallet that has become a smart account runs code when it is paid. */
async function transferGas(from: Hex, to: Hex): Promise<bigint> {
  const estimate = await estimateGas(monadClient(), { account: from, to, value: 1n, prepare: false }).catch(
    () => PLAIN_TRANSFER_GAS,
  )
  if (estimate <= PLAIN_TRANSFER_GAS) return PLAIN_TRANSFER_GAS
  const padded = (estimate * 6n) / 5n
  return padded < WITHDRAW_GAS_CAP ? padded : WITHDRAW_GAS_CAP
}

/** Until the chain has advanced by that many blocks, for ten seconds at most. Never throws. */
export async function waitBlocks(count: number): Promise<void> {
  const end = Date.now() + 10_000
  try {
    const read = () => getBlockNumber(monadClient(), { cacheTime: 0 })
    const first = await read()
    while ((await read()) < first + BigInt(count) && Date.now() < end) await pause(400)
  } catch {
    await pause(2500)
  }
}
