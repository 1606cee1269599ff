import { hashTypedData } from 'viem'

import { borrowEvmKey } from '#keyring/worker/borrowEvmKey.ts'
import type { Signer, SignerContext } from '#keyring/worker/context.ts'

import { assertNotAccountControl, parseTypedData } from '#keyring/core/accountControl.ts'
import { agentVaultAddressOf } from './agentVaultKey.ts'
import { joinSignature, signDigest } from './signDigest.ts'

export const signTypedData: Signer<'signTypedData'> = (context, accountId, typedDataJson) =>
  borrowEvmKey(context, accountId, async (privateKey) => {
    const data = parseTypedData(typedDataJson)
    assertNotAccountControl(data, await ownEvmAddresses(context))
    return joinSignature(signDigest(hashTypedData(data), privateKey))
  })

/** Every account's own address and that of its agent vault, in lower case. */
async function ownEvmAddresses(context: SignerContext): Promise<Set<string>> {
  const own = new Set<string>()
  for (const { id, evmAddress } of context.accounts()) {
    if (!evmAddress) continue
    own.add(evmAddress.toLowerCase())
    own.add((await context.borrow(id, agentVaultAddressOf)).toLowerCase())
  }
  return own
}
