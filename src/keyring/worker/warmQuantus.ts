import { withTimeout } from '#lib/withTimeout.ts'

import type { SignerContext } from './context.ts'
import type { OpenWallet } from './OpenWallet.ts'
import { signers } from './signers.ts'

/** Nobody should wait longer for their wallet because of one network's addresses. */
const MOST_WAIT_MS = 1_000

/**
 * A Quantus address takes a module that is loaded on first use, so a listing can't derive it. Accounts go without one
 * when that fails or takes long; the page then asks for it where it needs it.
 */
export async function warmQuantus(wallet: OpenWallet, context: SignerContext): Promise<void> {
  try {
    const missing = wallet.accounts().filter(({ kind, quantusAddress }) => kind === 'hd' && !quantusAddress)
    if (missing.length === 0) return
    const loaded = await withTimeout(signers.quantus(), MOST_WAIT_MS)
    if (!loaded) return
    for (const { id } of missing) {
      wallet.setQuantusAddress(id, (await loaded.quantusAccountInfo(context, id)).address)
    }
  } catch {
    // The wallet is complete without it.
  }
}
