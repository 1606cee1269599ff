import type { SignerContext } from './context.ts'
import type { OpenWallet } from './OpenWallet.ts'
import { signers } from './signers.ts'

/**
 * A Quantus address takes a module that is loaded on first use, so a listing can't derive it. Accounts go without one
 * when that fails; the page then asks for it where it needs it.
 */
export async function warmQuantus(wallet: OpenWallet, context: SignerContext): Promise<void> {
  try {
    const missing = wallet.accounts().filter(({ kind, quantusAddress }) => kind === 'hd' && !quantusAddress)
    if (missing.length === 0) return
    const { quantusAccountInfo } = await signers.quantusAccountInfo[1]()
    for (const { id } of missing) {
      wallet.setQuantusAddress(id, (await quantusAccountInfo(context, id)).address)
    }
  } catch {
    // The wallet is complete without it.
  }
}
