// Signs for the post-quantum vault on Solana. The account's ordinary key pays and uploads; only these signatures move the
// vault's money, so they are given for nothing but transfers, token accounts and swaps that pay back into the vault.

import {
  pqVaultBufferPda,
  pqVaultId,
  pqVaultPda,
  pqVaultStatePda,
  VAULT_BUFFER_SLOTS,
} from '#core/pq/vault/vaultAddresses.ts'
import { pqSolExecDigest, pqSolRotateDigest, type VaultSigning } from '#core/pq/vault/vaultDigests.ts'
import { readExpandedVaultOp } from '#core/pq/vault/vaultOperation.ts'
import type { PqSolanaRotation } from '#keyring/protocol/pq.ts'
import type { Signer, SignerContext } from '#keyring/worker/context.ts'
import { bytesToHex, hexToBytes } from '#lib/encoding/hex.ts'
import { UserError } from '#lib/UserError.ts'

import { assertExpiry, assertKeyIndex } from './assertPqRequest.ts'
import { guardVaultOperation } from './guardVaultOperation.ts'
import { assertPqBudget, pqSign, pqSolKey, pqSolPayer } from './pqKeys.ts'

export const pqSolanaInfo: Signer<'pqSolanaInfo'> = async (context, accountId, keyIndex) => {
  assertKeyIndex(keyIndex)
  const { root, hot0, vaultId } = await vaultOf(context, accountId)
  return {
    payer: await pqSolPayer(context, accountId),
    vault: pqVaultPda(vaultId).address,
    state: pqVaultStatePda(vaultId).address,
    vaultId: bytesToHex(vaultId),
    root: bytesToHex(root),
    hot0: bytesToHex(hot0),
    hot: bytesToHex(await pqSolKey(context, accountId, 'solana-hot', keyIndex)),
    nextHot: bytesToHex(await pqSolKey(context, accountId, 'solana-hot', keyIndex + 1)),
  }
}

export const signPqSolanaExec: Signer<'signPqSolanaExec'> = async (context, accountId, operation) => {
  const signing = await signingOf(context, accountId, operation)
  const expandedOp = hexToBytes(operation.expandedOp)
  guardVaultOperation(readExpandedVaultOp(expandedOp), {
    vault: pqVaultPda(signing.vaultId).address,
    records: [
      pqVaultStatePda(signing.vaultId).address,
      ...Array.from(
        { length: VAULT_BUFFER_SLOTS },
        (_, slot) => pqVaultBufferPda(signing.payer, slot).address,
      ),
    ],
  })
  assertPqBudget(context)
  const digest = pqSolExecDigest(signing, expandedOp)
  return bytesToHex(await pqSign(context, accountId, 'solana-hot', signing.hotIndex, digest))
}

export const signPqSolanaRotate: Signer<'signPqSolanaRotate'> = async (context, accountId, rotation) => {
  const signing = await signingOf(context, accountId, rotation)
  assertPqBudget(context)
  const newIndex = signing.hotIndex + 1
  const newHot = await pqSolKey(context, accountId, 'solana-hot', newIndex)
  const digest = pqSolRotateDigest(signing, newHot, newIndex)
  const signature = await pqSign(context, accountId, 'solana-root', 0, digest)
  return { signature: bytesToHex(signature), newHot: bytesToHex(newHot), newIndex }
}

async function signingOf(
  context: SignerContext,
  accountId: string,
  { hotIndex, validUntil, nonce }: PqSolanaRotation,
): Promise<VaultSigning> {
  assertKeyIndex(hotIndex)
  assertExpiry(validUntil)
  if (!/^\d{1,20}$/.test(nonce) || BigInt(nonce) >= 2n ** 64n)
    throw new UserError('Refusing to sign: bad nonce')
  const { vaultId } = await vaultOf(context, accountId)
  return { payer: await pqSolPayer(context, accountId), vaultId, nonce: BigInt(nonce), validUntil, hotIndex }
}

async function vaultOf(context: SignerContext, accountId: string) {
  const root = await pqSolKey(context, accountId, 'solana-root', 0)
  const hot0 = await pqSolKey(context, accountId, 'solana-hot', 0)
  return { root, hot0, vaultId: pqVaultId(root, hot0) }
}
