// The C10 keys of the post-quantum accounts. Signers get public keys and signatures from here, never a secret.

import { randomBytes } from '@noble/hashes/utils.js'

import { c10Keygen, c10Sign, wipeC10Keypair } from '#core/pq/c10/c10.ts'
import { C10_SEED_BYTES, type C10Keypair, type C10PublicKey, NODE_BYTES } from '#core/pq/c10/c10Params.ts'
import type { PqKeyRole, PqPublicKey } from '#core/pq/pqPublicKey.ts'
import { pqSeed } from '#keyring/core/pqSeed.ts'
import type { WalletAccount } from '#keyring/core/walletAccount.ts'
import { borrowSeed } from '#keyring/worker/borrowSeed.ts'
import type { SignerContext } from '#keyring/worker/context.ts'
import { concatBytes } from '#lib/bytes/concatBytes.ts'
import { wipe } from '#lib/bytes/wipe.ts'
import { bytesTo0x } from '#lib/encoding/hex.ts'
import { UserError } from '#lib/UserError.ts'

/** For each unlock, over all accounts: a C10 key weakens with use, and a runaway page must not wear it out. */
export const PQ_SIGNATURE_BUDGET = 500

const NO_PHRASE = 'Imported-key accounts have no phrase to derive a post-quantum account from'

export async function pqPublic(
  context: SignerContext,
  accountId: string,
  role: PqKeyRole,
  index: number,
): Promise<PqPublicKey> {
  const { pkSeed, pkRoot } = await cachedPublicKey(context, accountId, role, index)
  const asBytes32 = (half: Uint8Array) => bytesTo0x(concatBytes(half, new Uint8Array(32 - NODE_BYTES)))
  return { pkSeed: asBytes32(pkSeed), pkRoot: asBytes32(pkRoot) }
}

/** The 32 bytes that the Solana vault stores. */
export async function pqSolKey(
  context: SignerContext,
  accountId: string,
  role: PqKeyRole,
  index: number,
): Promise<Uint8Array> {
  const { pkSeed, pkRoot } = await cachedPublicKey(context, accountId, role, index)
  return concatBytes(pkSeed, pkRoot)
}

/** The account's ordinary Solana address, which pays the vault's fees. */
export function pqSolPayer(context: SignerContext, accountId: string): Promise<string> {
  return borrowSeed(
    context,
    accountId,
    NO_PHRASE,
    () => (context.accounts().find(({ id }) => id === accountId) as WalletAccount).solanaAddress,
  )
}

/** `pqSign` checks this itself; a signer calls it to refuse before its own costly checks. */
export function assertPqBudget(context: SignerContext): void {
  if (context.counters().pqSessionSigns >= PQ_SIGNATURE_BUDGET)
    throw new UserError('Lock and unlock the wallet to keep signing with the post-quantum key')
}

/** Signs a 32-byte digest. It is counted first, so an attempt that fails uses up the budget too. */
export function pqSign(
  context: SignerContext,
  accountId: string,
  role: PqKeyRole,
  index: number,
  digest: Uint8Array,
): Promise<Uint8Array> {
  return borrowSeed(context, accountId, NO_PHRASE, (walletSeed, account) => {
    assertPqBudget(context)
    context.counters().pqSessionSigns += 1
    const keypair = pqKeypair(walletSeed, account, role, index)
    try {
      return c10Sign(keypair, digest, randomBytes(NODE_BYTES))
    } finally {
      wipeC10Keypair(keypair)
    }
  })
}

/** Kept until the wallet locks: generating a key takes 177,000 hashes. */
function cachedPublicKey(
  context: SignerContext,
  accountId: string,
  role: PqKeyRole,
  index: number,
): Promise<C10PublicKey> {
  return borrowSeed(context, accountId, NO_PHRASE, (walletSeed, account) => {
    const derive = () => {
      const keypair = pqKeypair(walletSeed, account, role, index)
      wipeC10Keypair(keypair)
      return { pkSeed: keypair.pkSeed, pkRoot: keypair.pkRoot }
    }
    return context.keep(accountId, `c10/${role}/${index}`, derive, () => {})
  })
}

function pqKeypair(walletSeed: Uint8Array, account: number, role: PqKeyRole, index: number): C10Keypair {
  const seed = pqSeed(walletSeed, { family: `sphincs-c10/${role}`, account, index }, C10_SEED_BYTES)
  try {
    return c10Keygen(seed)
  } finally {
    wipe(seed)
  }
}
