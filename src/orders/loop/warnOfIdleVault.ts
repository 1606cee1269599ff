import { toast } from '#app/ui/toast.ts'
import { engineT as t } from '#orders/engine/texts.ts'
import { isForVault, ownerOf } from '#orders/rules/core/orderRule.ts'
import { listRules } from '#orders/rules/ruleStore.ts'

import type { TellerHost } from './hitTeller.ts'

export async function warnOfIdleVault({
  account,
  panels,
  isOpen,
}: Omit<TellerHost, 'portfolio'>): Promise<void> {
  if (!(await listRules(ownerOf(account))).some(isForVault)) return
  const { isVaultIdle } = await import('#orders/autopilot/vault/isVaultIdle.ts')
  if (!(await isVaultIdle({ account })) || !isOpen()) return
  toast(t('vaultIdle'), 'alert', 8000, { label: t('show'), run: () => panels.open('orders', {}) })
}
