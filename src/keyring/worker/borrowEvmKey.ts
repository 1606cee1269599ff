import { wipe } from '#lib/bytes/wipe.ts'
import { bip32Derive, bip32Master } from '#keyring/core/bip32.ts'

import type { AccountSecret, SignerContext } from './context.ts'

/** Lends the account's 32-byte EVM key and wipes it afterwards. */
export function borrowEvmKey<Result>(
  context: SignerContext,
  accountId: string,
  work: (privateKey: Uint8Array) => Result | Promise<Result>,
): Promise<Result> {
  return context.borrow(accountId, async (secret) => {
    const privateKey = evmKeyOf(secret)
    try {
      return await work(privateKey)
    } finally {
      wipe(privateKey)
    }
  })
}

function evmKeyOf(secret: AccountSecret): Uint8Array {
  switch (secret.kind) {
    case 'hd':
      return evmKeyOfSeed(secret.seed, secret.derivation)
    case 'imported-evm':
      return secret.key
    case 'imported-solana':
      throw new Error("This is a Solana-only account — it can't sign EVM transactions")
  }
}

function evmKeyOfSeed(seed: Uint8Array, derivation: number): Uint8Array {
  const master = bip32Master(seed)
  const node = bip32Derive(master, `44'/60'/0'/0/${derivation}`)
  wipe(master.key, master.chainCode, node.chainCode)
  return node.key
}
