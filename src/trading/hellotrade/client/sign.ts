/*
 * Signs what goes to the venue with the trader's keyring: typed data for actions, a personal
 * message for requests and logins. Each path first passes confirmedSigning, so without
 * HELLOTRADE_SIGNING it throws before the keyring is asked. Actions and logins return the
 * signature together with a payload built from the same values.
 */
import { HELLOTRADE_SIGNING, type HelloTradeSigning } from '#config/deployment/perps.ts'
import { UserError } from '#lib/UserError.ts'
import {
  type Message,
  type SignedKind,
  helloTradeLoginMessage,
  helloTradeLoginPayload,
  helloTradePayload,
  helloTradeTypedData,
} from '#trading/hellotrade/core/messages.ts'
import type { Trader } from '#trading/perps/Trader.ts'

import { clientT as t } from './texts.ts'

export interface HelloTradeSignature {
  readonly sig: string
  readonly payload: string
}

/** A signature under a guessed domain could mean something else to the real venue. */
function confirmedSigning(): HelloTradeSigning {
  if (!HELLOTRADE_SIGNING) throw new UserError(t('unavailable'), { code: 'unavailable' })
  return HELLOTRADE_SIGNING
}

export async function signHelloTradeAction(
  { account, keyring }: Trader,
  kind: SignedKind,
  message: Message,
): Promise<HelloTradeSignature> {
  const document = JSON.stringify(helloTradeTypedData(confirmedSigning(), kind, message))
  return { sig: await keyring.signTypedData(account.id, document), payload: helloTradePayload(kind, message) }
}

export async function signHelloTradeText({ account, keyring }: Trader, text: string): Promise<string> {
  // A personal message doesn't contain the signing domain; this call is here only for its throw.
  confirmedSigning()
  return keyring.signPersonalMessage(account.id, text)
}

export async function signHelloTradeLogin(trader: Trader): Promise<HelloTradeSignature> {
  const owner = trader.account.evmAddress
  // Read once, so that the signed text and the payload carry the same time.
  const now = Date.now()
  const sig = await signHelloTradeText(trader, helloTradeLoginMessage(owner, now))
  return { sig, payload: helloTradeLoginPayload(owner, now) }
}
