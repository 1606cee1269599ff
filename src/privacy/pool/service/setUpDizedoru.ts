// The service derives view-only keys from a signature that the wallet can repeat. Neither is stored here.

import { type Hex, getAddress, hashTypedData, recoverPublicKey } from 'viem'

import { privacyKeys } from '#config/storageKeys/privacy.ts'
import type { DizedoruNetwork } from '#config/deployment/dizedoru.ts'
import { UserError } from '#lib/UserError.ts'
import type { PoolOwner } from '#privacy/pool/PoolOwner.ts'
import { poolT as t } from '#privacy/pool/texts.ts'

import { dizedoruRpc } from './dizedoruRpc.ts'
import { assertNotSanctioned } from './sanctions.ts'

const KEY_VERSION = 1

/** Signers read the domain's type from the message; for the digest it follows from the domain. */
const EIP712Domain = [
  { name: 'name', type: 'string' },
  { name: 'version', type: 'string' },
  { name: 'chainId', type: 'uint256' },
]

function keyDerivationTypedData({ nativeChainId }: DizedoruNetwork, address: string) {
  return {
    domain: { name: 'Dizedoru', version: '1', chainId: nativeChainId },
    types: {
      KeyDerivation: [
        { name: 'purpose', type: 'string' },
        { name: 'account', type: 'address' },
        { name: 'keyVersion', type: 'uint32' },
      ],
    },
    primaryType: 'KeyDerivation',
    message: {
      purpose: 'Derive view-only keys for your Dizedoru account',
      account: address.toLowerCase() as Hex,
      keyVersion: KEY_VERSION,
    },
  } as const
}

export async function setUpDizedoru(
  network: DizedoruNetwork,
  { account, keyring }: PoolOwner,
): Promise<void> {
  const address = getAddress(account.evmAddress)
  await assertNotSanctioned(address)
  const typedData = keyDerivationTypedData(network, address)
  const text = JSON.stringify({ ...typedData, types: { EIP712Domain, ...typedData.types } })
  const signature = await keyring.signTypedData(account.id, text)
  const again = await keyring.signTypedData(account.id, text)
  if (signature.toLowerCase() !== again.toLowerCase())
    throw new UserError(t('notRepeatable'), { code: 'not-repeatable' })

  const hashedMessage = hashTypedData(typedData)
  const publicKey = await recoverPublicKey({ hash: hashedMessage, signature })
  await dizedoruRpc(network, 'dizedoru_generateKeys', [
    {
      address,
      hashedMessage,
      pubKeyX: `0x${publicKey.slice(4, 68)}`,
      pubKeyY: `0x${publicKey.slice(68, 132)}`,
      signature: signature.slice(0, 130),
      keyVersion: KEY_VERSION,
    },
  ])
  rememberSetup(network, address)
}

const flagKey = ({ id }: DizedoruNetwork, address: string) =>
  `${privacyKeys.dizedoruSetup}${id}:${address.toLowerCase()}`

/** Whether it was set up from this device before. Then the service only needs to be told again. */
export function hasSetupFlag(network: DizedoruNetwork, address: string): boolean {
  try {
    return localStorage.getItem(flagKey(network, address)) === '1'
  } catch {
    return false
  }
}

function rememberSetup(network: DizedoruNetwork, address: string): void {
  try {
    localStorage.setItem(flagKey(network, address), '1')
  } catch {
    // It is only asked for again.
  }
}
