import { zeroAddress } from 'viem'
import { getCode, getTransactionCount } from 'viem/actions'

import { evmClient } from '#chains/evm/evmClient.ts'
import type { AccountPayer } from '#chains/evm/evmSigner.ts'
import type { EvmOutcome } from '#chains/evm/followCall.ts'
import { nextNonce } from '#chains/evm/nextNonce.ts'
import { type SendCall, sendCall } from '#chains/evm/sendCall.ts'
import { withAccountLock } from '#chains/evm/withAccountLock.ts'
import { smartAccounts } from '#config/deployment/smartAccounts.ts'
import type { ChainDescriptor } from '#core/chains/chains.ts'
import { MONAD_CHAIN_ID } from '#core/chains/evm/monadChainId.ts'
import type { KeyringCalls } from '#keyring/protocol.ts'
import type { Hex } from '#lib/encoding/hex.ts'
import { UserError } from '#lib/UserError.ts'

import { clearSponsorHealthCache } from './gaslessStatus.ts'
import { sponsorPostAgain } from './sponsorPost.ts'
import { gaslessT as t } from './texts.ts'

const GASLESS_DELEGATOR = smartAccounts.gaslessDelegator as Hex

export interface Delegating extends AccountPayer {
  readonly chain: ChainDescriptor
  readonly keyring: Pick<KeyringCalls, 'signEvmTransaction' | 'signAuthorization'>
}

/** Whose code the account runs. Throws when it can't be read: that is not "none". */
export async function readDelegation(
  chain: ChainDescriptor,
  address: string,
): Promise<'none' | 'gasless' | 'other'> {
  const code = await getCode(evmClient(chain), { address: address as Hex })
  if (code === undefined) return 'none'
  return pointsAt(code, GASLESS_DELEGATOR) ? 'gasless' : 'other'
}

const pointsAt = (code: Hex | undefined, contract: Hex) =>
  code?.toLowerCase() === `0xef0100${contract.slice(2).toLowerCase()}`

/** Has the sponsor point the account at the delegator, or at another contract that it serves. It moves no money and is safe to repeat. */
export function delegateForGasless(
  { chain, account, keyring }: Delegating,
  contract = GASLESS_DELEGATOR,
): Promise<void> {
  const address = account.evmAddress as Hex
  // An authorisation uses up a transaction nonce.
  return withAccountLock(chain, address, async () => {
    const nonce = await nextNonce(chain, address)
    const authorization = await keyring.signAuthorization(account.id, contract, MONAD_CHAIN_ID, nonce)
    const { ok, body, failure } = await sponsorPostAgain('/delegate', { address, authorization })
    if (ok && body['delegated'] === true) return
    // Only the answer may have been lost.
    if (await isUsed(chain, address, contract, nonce).catch(() => false)) return
    clearSponsorHealthCache()
    throw failure ?? new UserError(t('notSetUp'))
  })
}

/** Whether the authorisation has landed. An account that was set up before points there, too, but its nonce hasn't moved. */
async function isUsed(chain: ChainDescriptor, address: Hex, contract: Hex, nonce: number): Promise<boolean> {
  const client = evmClient(chain)
  const [code, next] = await Promise.all([
    getCode(client, { address }),
    getTransactionCount(client, { address }),
  ])
  return pointsAt(code, contract) && next > nonce
}

export const UNDO_GAS = 130_000n

/** Makes the account a plain one again, whichever contract it points at. The account pays the fee. */
export function revokeGaslessDelegation(
  request: Delegating & Pick<SendCall, 'intent' | 'mostFee' | 'onProgress'>,
): Promise<EvmOutcome> {
  const { account, keyring } = request
  return sendCall({
    ...request,
    // With fixed gas it isn't tried against the contract that it removes, which may refuse every call.
    call: { to: account.evmAddress as Hex, gas: UNDO_GAS },
    authorizationList: (nonce) => keyring.signAuthorization(account.id, zeroAddress, MONAD_CHAIN_ID, nonce),
  })
}
