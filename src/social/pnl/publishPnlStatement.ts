/*
 * Turns a week's result into a statement post and inscribes it under the Brethel's topic, with or
 * without a wallet's signature. With a signer, the keyring signs a text made from the persona's
 * address, the Brethel and the result, and that signature is verified here before anything is
 * inscribed. Without one, the result is encoded as it was given. A failure at any of these steps
 * comes back as an unsent outcome.
 */
import { verifyMessage } from 'viem'

import { KIND_STATEMENT } from '#core/social/records/kinds.ts'
import { encodeStatementPost } from '#core/social/records/payloads.ts'
import { type PnlStatement, pnlStatementText } from '#core/social/records/pnlStatement.ts'
import { brethelPnlTopic } from '#core/social/records/topics.ts'
import type { WalletAccount } from '#keyring/core/walletAccount.ts'
import type { KeyringCalls } from '#keyring/protocol.ts'
import type { Hex } from '#lib/encoding/hex.ts'
import { unsent } from '#lib/outcome.ts'
import { UserError } from '#lib/UserError.ts'
import type { InscribeOptions, InscribeOutcome } from '#social/inscription/inscribePost.ts'
import { inscribeText } from '#social/inscription/inscribeText.ts'
import type { Persona } from '#social/personas/Persona.ts'
import { personaAddress } from '#social/personas/personaAddress.ts'

import { pnlT as t } from './texts.ts'

/** The wallet that vouches for a statement, which links it to the persona for everybody to see. */
export interface StatementSigner {
  readonly account: Pick<WalletAccount, 'id' | 'evmAddress'>
  readonly keyring: Pick<KeyringCalls, 'signPersonalMessage'>
}

/** Writes a week's result on the board of a Brethel. Never throws. */
export async function publishPnlStatement(
  persona: Persona,
  brethelId: Hex,
  result: Pick<PnlStatement, 'period' | 'cents' | 'trades'>,
  signer?: StatementSigner,
  options: InscribeOptions = {},
): Promise<InscribeOutcome> {
  try {
    const statement = signer ? await signed(await personaAddress(persona), brethelId, result, signer) : result
    const text = encodeStatementPost(statement)
    // The `await` keeps a rejection inside this `try`; a bare return would carry it past the
    // `catch` to the caller.
    return await inscribeText(persona, KIND_STATEMENT, brethelPnlTopic(brethelId), text, options)
  } catch (error) {
    return unsent(error)
  }
}

async function signed(
  author: Hex,
  brethelId: Hex,
  result: PnlStatement,
  { account, keyring }: StatementSigner,
): Promise<PnlStatement> {
  // `readStatement` rebuilds this text from the post's author, the Brethel and the decoded
  // statement, so the same three must go in here, or the signature won't count on the board.
  const message = pnlStatementText(author, brethelId, result)
  const wallet = account.evmAddress as Hex
  const sig = await keyring.signPersonalMessage(account.id, message)
  // A check that throws counts as a failed one, so a malformed signature also ends in
  // `notVerified`.
  const isValid = await verifyMessage({ address: wallet, message, signature: sig }).catch(() => false)
  if (!isValid) throw new UserError(t('notVerified'))
  return { ...result, wallet, sig }
}
