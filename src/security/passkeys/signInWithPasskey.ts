import { getBalance, getTransactionCount } from 'viem/actions'

import { effectiveNetworks } from '#app/settings/networks.ts'
import { useSettingsStore } from '#app/settings/settings.ts'
import { evmClient } from '#chains/evm/evmClient.ts'
import { PASSKEY_ACCOUNT_SALT } from '#keyring/client/passkeys/passkeyAccountSalt.ts'
import {
  mnemonicToSeed,
  readPasskeySecret,
  walletFromPasskeySecret,
} from '#keyring/client/passkeys/passkeySecret.ts'
import { deriveEvmKey } from '#keyring/core/deriveEvmKey.ts'
import { wipe } from '#lib/bytes/wipe.ts'

/** The wallet that a passkey gives back. */
export interface PasskeySignIn {
  mnemonic: string
  password: string
  credentialId: string
  /** Its first address on Monad has never been used: perhaps the person meant another passkey. */
  looksEmpty: boolean
}

/** One user check, in which the person picks any of their passkeys for this site. */
export async function signInWithPasskey(): Promise<PasskeySignIn> {
  const { secret, credentialId } = await readPasskeySecret({
    rpId: location.hostname,
    salt: PASSKEY_ACCOUNT_SALT,
  })
  const wallet = walletFromPasskeySecret(secret)
  wipe(secret)
  return { ...wallet, credentialId, looksEmpty: await looksEmpty(wallet.mnemonic) }
}

/** False also when Monad doesn't answer: only a sure answer is worth a question. */
async function looksEmpty(mnemonic: string): Promise<boolean> {
  const monad = effectiveNetworks(useSettingsStore.getState()).find(({ id }) => id === 'monad')
  if (!monad) return false
  const address = firstAddress(mnemonic)
  try {
    const client = evmClient(monad)
    const [count, balance] = await Promise.all([
      getTransactionCount(client, { address }),
      getBalance(client, { address }),
    ])
    return count === 0 && balance === 0n
  } catch {
    return false
  }
}

function firstAddress(mnemonic: string): `0x${string}` {
  const seed = mnemonicToSeed(mnemonic)
  const { privateKey, address } = deriveEvmKey(seed, 0)
  wipe(seed, privateKey)
  return address as `0x${string}`
}
