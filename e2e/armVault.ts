import type { Hex } from 'viem'
import { mnemonicToAccount } from 'viem/accounts'

import type { Home } from './visitHome.ts'

/** Settings with which home shows the vault's card. */
export const VAULT_ENABLED = { agent: { vaultEnabled: true } }

export function vaultOf({ words }: Pick<Home, 'words'>): Hex {
  return mnemonicToAccount(words.join(' '), { path: "m/44'/60'/9001'/0'/0'" }).address
}

/** From the card on home, in a world with `passkeyAccount`. Fund `vaultOf(home)` in the journey's `before`. */
export async function armVault({ page }: Pick<Home, 'page'>): Promise<void> {
  await page.getByText('Manage the vault').click()
  await page.getByRole('button', { name: 'Arm the agent' }).click()
  await page.getByRole('switch', { name: 'Trade without a tap', checked: true }).waitFor()
}
