import { getAddress } from 'viem'

import { randomBytes } from '#keyring/client/passkeys/passkeyPrf.ts'
import { readPasskeyAccount } from '#keyring/client/passkeys/passkeyRecords.ts'
import { bytesToBase64 } from '#lib/encoding/base64.ts'
import { base64urlToBytes } from '#lib/encoding/base64url.ts'
import { bytesTo0x } from '#lib/encoding/hex.ts'
import { type OnProgress, report } from '#lib/outcome.ts'
import { UserError } from '#lib/UserError.ts'

import { readAccountPasskeys, readCode } from './accountReads.ts'
import { assertAccountPasskey } from './ceremonies.ts'
import { type P256Key, passkeyKeyId } from './core/accountAbi.ts'
import { commonP256Key, p256CandidatesOf } from './core/recoverP256Key.ts'
import { type Enrolment, enrolPasskey } from './enrolPasskeyAccount.ts'
import { type PasskeyAuthority, saveAuthority, saveUnifiedKeyId } from './passkeyAuthorities.ts'
import { isPasskeyDelegated, needsPasskeyDelegation } from './passkeyDelegation.ts'
import { smartAccountT as t } from './texts.ts'

/** Enrols the passkey that the wallet signs in with. `undefined` when it was a key already. */
export async function adoptSignInPasskey(request: Enrolment): Promise<PasskeyAuthority | undefined> {
  const address = getAddress(request.account.evmAddress)
  const code = await readCode(address)
  // Throws where another contract would be displaced.
  needsPasskeyDelegation(code)
  const { key, credentialId } = await recoverSignInPasskeyKey(request.onProgress)
  const keyId = passkeyKeyId(key)
  const authority = { ...key, credentialId, keyId, account: address, createdAt: Date.now() }
  // Before the enrolment, which may land after the page is gone. Both records count only while the key is enrolled.
  await saveAuthority(authority)
  await saveUnifiedKeyId(address, keyId)
  const keys = isPasskeyDelegated(code) ? await readAccountPasskeys(address) : []
  if (keys.some((one) => one.keyId === keyId)) return undefined
  await enrolPasskey(request, authority)
  return authority
}

/** The record of the sign-in passkey holds no public key, but two of its signatures determine it. */
async function recoverSignInPasskeyKey(
  onProgress?: OnProgress,
): Promise<{ key: P256Key; credentialId: string }> {
  const stored = (await readPasskeyAccount())?.credentialId
  if (!stored) throw new UserError(t('err.noSignIn'))
  const credentialId = bytesToBase64(base64urlToBytes(stored))
  const candidates = async (doing: string) => {
    report(onProgress, { doing })
    return p256CandidatesOf(await assertAccountPasskey(bytesTo0x(randomBytes(32)), [credentialId]))
  }
  const key = commonP256Key(await candidates(t('step.first')), await candidates(t('step.second')))
  if (!key) throw new UserError(t('err.unsettled'))
  return { key, credentialId }
}
