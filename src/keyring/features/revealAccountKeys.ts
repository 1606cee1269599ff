import { wipe } from '#lib/bytes/wipe.ts'
import { bytesToBase58 } from '#lib/encoding/base58.ts'
import { bytesTo0x } from '#lib/encoding/hex.ts'
import { algorandKey } from '#keyring/core/algorandKeys.ts'
import { algorandClassicMnemonic } from '#keyring/core/algorandMnemonic.ts'
import { SECP_BRANCHES, edKey, secpKey } from '#keyring/core/chainKeys.ts'
import { nearPqKey, wipeNearPqKey } from '#keyring/core/nearPqKey.ts'
import { pairText } from '#keyring/core/pairText.ts'
import type { AccountKeyTexts } from '#keyring/protocol/reveal.ts'
import type { HdSecret, Signer } from '#keyring/worker/context.ts'

/** The one way in which keys leave the worker, as the texts that other wallets import. */
export const revealAccountKeys: Signer<'revealAccountKeys'> = async (context, password, accountId) => {
  await context.confirmPassword(password)
  return context.borrow(accountId, (secret): AccountKeyTexts => {
    switch (secret.kind) {
      case 'hd':
        return phraseKeyTexts(secret)
      case 'imported-evm':
        return { evm: bytesTo0x(secret.key) }
      case 'imported-solana':
        return { solana: pairText(secret.seed) }
    }
  })
}

function phraseKeyTexts({ seed, derivation }: HdSecret): AccountKeyTexts {
  const evm = secpKey(seed, SECP_BRANCHES.evm, derivation)
  const solana = edKey(seed, 'solana', derivation)
  const near = edKey(seed, 'near', derivation)
  const quantum = nearPqKey(seed, derivation)
  const algorand = algorandKey(seed, 'classic', derivation)
  try {
    return {
      evm: bytesTo0x(evm),
      solana: pairText(solana),
      near: `ed25519:${pairText(near)}`,
      nearQuantum: `ml-dsa-65:${bytesToBase58(quantum.seed)}`,
      nearQuantumExpanded: `ml-dsa-65:${bytesToBase58(quantum.secretKey)}`,
      ...(algorand.seed && { algorandClassic: algorandClassicMnemonic(algorand.seed) }),
      algorandClassicAddress: algorand.address,
    }
  } finally {
    wipe(evm, solana, near, algorand.seed, algorand.extendedSecret)
    wipeNearPqKey(quantum)
  }
}
