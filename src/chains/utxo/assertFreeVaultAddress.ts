import { coinSendT as t } from '#chains/sending/texts.ts'
import type { CoinPayer } from '#chains/sending/coinSend.ts'
import { PQBTC_LEVEL_ORDER } from '#core/pq/bitcoin/layouts/layouts.ts'
import type { KeyringCalls } from '#keyring/protocol.ts'
import { UserError } from '#lib/UserError.ts'

import { hasBitcoinHistory } from './esplora.ts'

type VaultKeyring = Pick<KeyringCalls, 'state' | 'pqbtcHighWater' | 'pqbtcStatus'>

/** A script's hash, as in the vault's addresses, is longer than a key's. */
const SCRIPT_ADDRESS = /^bc1q[a-z0-9]{58}$/
const KEYS_AT_ONCE = 64
/** As far as a scan looks: another device may have handed out the address. */
const LOOK_AHEAD = 20

/**
 * An address of one's own Bitcoin vault can spend a single deposit, and is still in the clipboard for the next, which would be
 * lost.
 */
export async function assertFreeVaultAddress(
  { keyring, fetch }: Pick<CoinPayer, 'fetch'> & { readonly keyring: VaultKeyring },
  to: string,
): Promise<void> {
  if ((await isOwnVaultAddress(keyring, to)) && (await hasBitcoinHistory(to.toLowerCase(), fetch)))
    throw new UserError(t('utxo.vaultUsed'))
}

/** Whether the vault of one of the wallet's accounts has handed it out, on this device or another. */
export async function isOwnVaultAddress(keyring: VaultKeyring, to: string): Promise<boolean> {
  const address = to.toLowerCase()
  // A build may have no vault, and then its key ring refuses to tell.
  return SCRIPT_ADDRESS.test(address) && isHandedOut(keyring, address).catch(() => false)
}

async function isHandedOut(keyring: VaultKeyring, address: string): Promise<boolean> {
  const { accounts } = await keyring.state()
  for (const { id, kind } of accounts)
    if (kind === 'hd' && (await hasHandedOut(keyring, id, address))) return true
  return false
}

async function hasHandedOut(keyring: VaultKeyring, accountId: string, address: string): Promise<boolean> {
  for (const level of PQBTC_LEVEL_ORDER) {
    const last = LOOK_AHEAD + (await keyring.pqbtcHighWater(accountId, 'mainnet', level))
    for (let from = 0; from <= last; from += KEYS_AT_ONCE) {
      const count = Math.min(KEYS_AT_ONCE, last + 1 - from)
      const keys = await keyring.pqbtcStatus(accountId, 'mainnet', level, from, count)
      if (keys.some((key) => key.address === address)) return true
    }
  }
  return false
}
