import { attempt } from '#lib/attempt.ts'

import { isValidAlgorandAddress } from './algorand/algorandAddress.ts'
import { isAptosRecipient } from './aptos/aptosAddress.ts'
import type { PayingCoinId } from './coinNetworks.ts'
import { isValidMoneroAddress } from './monero/moneroAddress.ts'
import { isValidNearAccount } from './near/nearAccountId.ts'
import { isValidQuantusAddress } from './quantus/quantusAddress.ts'
import { looksLikeStarknetAddress } from './starknet/starknetAddressText.ts'
import { isValidStellarAddress } from './stellar/stellarAddress.ts'
import { isValidTonAddress } from './ton/tonAddress.ts'
import { isValidTronAddress } from './tron/tronAddress.ts'
import {
  bitcoinCashOutputScript,
  bitcoinOutputScript,
  dogecoinOutputScript,
  litecoinOutputScript,
  zcashOutputScript,
} from './utxo/outputScript.ts'
import { isValidXrpAddress } from './xrp/xrpAddress.ts'

/** An output script counts as a yes, a throw as a no. */
const CHECKS: Readonly<Record<PayingCoinId, (text: string) => boolean | Uint8Array>> = {
  bitcoin: bitcoinOutputScript,
  dogecoin: dogecoinOutputScript,
  litecoin: litecoinOutputScript,
  bitcoincash: bitcoinCashOutputScript,
  zcash: zcashOutputScript,
  monero: isValidMoneroAddress,
  xrp: isValidXrpAddress,
  stellar: isValidStellarAddress,
  tron: isValidTronAddress,
  ton: isValidTonAddress,
  sui: (text) => /^0x[0-9a-fA-F]{64}$/.test(text),
  aptos: isAptosRecipient,
  near: (text) => isValidNearAccount(text.toLowerCase()),
  algorand: isValidAlgorandAddress,
  quantus: isValidQuantusAddress,
  starknet: looksLikeStarknetAddress,
}

/** In the order in which lists show them. */
export const PAYING_COIN_IDS = Object.keys(CHECKS) as PayingCoinId[]

export const isCoinAddress = (id: PayingCoinId, text: string): boolean =>
  Boolean(attempt(() => CHECKS[id](text.trim())))
