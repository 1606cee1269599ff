import type { WalletAccount } from '#keyring/core/walletAccount.ts'
import { OpenWallet } from '#keyring/worker/OpenWallet.ts'

/** The first account of a phrase, with all its addresses. */
export async function accountOf(words: readonly string[]): Promise<WalletAccount> {
  const seeds = [{ id: 'w1', name: 'Wallet', mnemonic: words.join(' '), accountIndices: [0] }]
  const wallet = await OpenWallet.open({ version: 1, seeds, importedKeys: [], createdAt: 0 })
  const [account] = wallet.accounts()
  if (!account) throw new Error('The phrase has no account.')
  return account
}
