import { ed25519 } from '@noble/curves/ed25519.js'

import { borrowSolanaSeed } from '#keyring/worker/borrowSolanaSeed.ts'
import type { Signer } from '#keyring/worker/context.ts'

/** Signs the bytes as they are. What they do is judged on the page, which can simulate a transaction. */
export const signSolanaMessage: Signer<'signSolanaMessage'> = (context, accountId, message) =>
  borrowSolanaSeed(context, accountId, (seed) => ed25519.sign(message, seed))
