import { getAddress } from 'viem'

import { activeChain } from '#chains/activeChain.ts'
import { nextNonce } from '#chains/evm/nextNonce.ts'
import { withAccountLock } from '#chains/evm/withAccountLock.ts'
import { MONAD_CHAIN_ID } from '#core/chains/evm/monadChainId.ts'
import type { WalletAccount } from '#keyring/core/walletAccount.ts'
import type { KeyringCalls } from '#keyring/protocol.ts'
import type { Hex } from '#lib/encoding/hex.ts'
import { type OnProgress, report } from '#lib/outcome.ts'
import { pollUntil } from '#lib/poll.ts'
import { UserError } from '#lib/UserError.ts'

import {
  passkeyAccountAvailable,
  passkeyAccountVersion,
  readAccountPasskeys,
  readEnrolNonce,
  readHead,
} from './accountReads.ts'
import { createAccountPasskey } from './ceremonies.ts'
import type { PasskeyVersion } from './core/accountAbi.ts'
import { enrolTypedData, passkeyCallDeadline } from './core/digests.ts'
import type { PasskeyAuthority } from './passkeyAuthorities.ts'
import { PASSKEY_ACCOUNT_V2 } from './passkeyDelegation.ts'
import { postDelegate, sponsorRelayPost } from './passkeyRelay.ts'
import { smartAccountT as t } from './texts.ts'

const ENROL_WINDOW_S = 3600
/** A node may lag behind the relay's. */
const CATCH_UP = { everyMs: 500, timeoutMs: 10_000 }

export interface Enrolment {
  readonly account: Pick<WalletAccount, 'id' | 'evmAddress'>
  readonly keyring: Pick<KeyringCalls, 'signAuthorization' | 'signAccountOperation'>
  readonly onProgress?: OnProgress | undefined
}

/** Makes a passkey and enrols it with the account's own key, at the relay's cost. It moves no money and can be repeated. */
export async function enrolPasskeyAccount(request: Enrolment): Promise<PasskeyAuthority> {
  const address = getAddress(request.account.evmAddress)
  if (!(await passkeyAccountAvailable())) throw new UserError(t('err.notDeployed'))
  report(request.onProgress, { doing: t('step.creating') })
  const key = await createAccountPasskey(address)
  await enrolPasskey(request, key)
  return key
}

/** Points the account at the contract where it has yet to be. */
export async function enrolPasskey(request: Enrolment, key: PasskeyAuthority): Promise<void> {
  const version = (await passkeyAccountVersion(key.account)) || (await point(request, key.account))
  await enrol(request, key, version)
}

async function point({ account, keyring, onProgress }: Enrolment, address: Hex): Promise<PasskeyVersion> {
  report(onProgress, { doing: t('step.pointing') })
  const chain = activeChain('monad')
  // An authorisation uses up a transaction nonce.
  const { ok, failure } = await withAccountLock(chain, address, async () => {
    const nonce = await nextNonce(chain, address)
    return postDelegate(
      address,
      await keyring.signAuthorization(account.id, PASSKEY_ACCOUNT_V2, MONAD_CHAIN_ID, nonce),
    )
  })
  const version = await confirmed(ok, async () => (await passkeyAccountVersion(address)) || undefined)
  if (version) return version
  throw ok ? new UserError(t('err.notSwitched')) : (failure ?? new UserError(t('err.notSetUp')))
}

async function enrol(
  { account, keyring, onProgress }: Enrolment,
  key: PasskeyAuthority,
  version: PasskeyVersion,
): Promise<void> {
  const { account: address, x, y, keyId } = key
  report(onProgress, { doing: t('step.enrolling') })
  const [nonce, head] = await Promise.all([readEnrolNonce(address), readHead().catch(() => undefined)])
  const deadline = passkeyCallDeadline(Date.now() / 1000, head?.time, ENROL_WINDOW_S)
  const typedData = enrolTypedData(address, key, nonce, deadline, MONAD_CHAIN_ID, version)
  const signature = await keyring.signAccountOperation(account.id, JSON.stringify(typedData))
  const body = { address, kind: 'enrol', x, y, deadline: String(deadline), signature }
  const { ok, failure } = await sponsorRelayPost('/passkey', body)
  const enrolled = await confirmed(ok, async () =>
    (await readAccountPasskeys(address)).find((one) => one.keyId === keyId),
  )
  if (!enrolled) throw failure ?? new UserError(t('err.notEnrolled'))
}

/** The network decides: the relay's yes may be wrong, and its answer may be lost after it has acted. */
function confirmed<Found>(
  relaySaidYes: boolean,
  read: () => Promise<Found | undefined>,
): Promise<Found | undefined> {
  return relaySaidYes ? pollUntil(read, CATCH_UP) : read().catch(() => undefined)
}
