import { isContactAddress } from '#app/contacts/contactKinds.ts'
import { isAptosRecipient } from '#core/chains/aptos/aptosAddress.ts'
import { isValidNearAccount } from '#core/chains/near/nearAccountId.ts'
import { isValidQuantusAddress } from '#core/chains/quantus/quantusAddress.ts'
import { isSolanaAddress } from '#core/chains/solana/solanaAddress.ts'
import { looksLikeStarknetAddress } from '#core/chains/starknet/starknetAddressText.ts'
import { isValidStellarAddress } from '#core/chains/stellar/stellarAddress.ts'
import { isValidTonAddress } from '#core/chains/ton/tonAddress.ts'
import { isValidTronAddress } from '#core/chains/tron/tronAddress.ts'
import {
  bitcoinCashOutputScript,
  bitcoinOutputScript,
  dogecoinOutputScript,
  litecoinOutputScript,
  zcashOutputScript,
} from '#core/chains/utxo/outputScript.ts'
import { isValidXrpAddress } from '#core/chains/xrp/xrpAddress.ts'
import type { IntentKind } from '#intents/core/intentChains.ts'
import { attempt } from '#lib/attempt.ts'

/** An output script counts as a yes, a throw as a no. */
const CHECKS: Readonly<Record<IntentKind, (text: string) => boolean | Uint8Array>> = {
  evm: (text) => isContactAddress('evm', text),
  solana: isSolanaAddress,
  near: (text) => isValidNearAccount(text.toLowerCase()),
  bitcoin: bitcoinOutputScript,
  zcash: zcashOutputScript,
  litecoin: litecoinOutputScript,
  dogecoin: dogecoinOutputScript,
  bitcoincash: bitcoinCashOutputScript,
  xrp: isValidXrpAddress,
  stellar: isValidStellarAddress,
  tron: isValidTronAddress,
  ton: isValidTonAddress,
  sui: (text) => /^0x[0-9a-fA-F]{64}$/.test(text),
  aptos: isAptosRecipient,
  quantus: isValidQuantusAddress,
  starknet: looksLikeStarknetAddress,
}

export function isIntentRecipient(kind: IntentKind, text: string): boolean {
  return text.trim() !== '' && Boolean(attempt(() => CHECKS[kind](text.trim())))
}
