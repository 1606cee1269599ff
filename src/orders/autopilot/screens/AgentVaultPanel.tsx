/*
 * Offers the agent vault in full: a create button while the setting is off, holdings and controls
 * once it is on. Creating only derives the address and stores the setting, and the settings store
 * then re-renders the panel into its open form. The vault queries live in OpenVault, so none of
 * them run before that.
 */
import { humanizeError } from '#app/i18n/humanizeError.ts'
import { useSettingsStore } from '#app/settings/settings.ts'
import { Button } from '#app/ui/Button.tsx'
import { Section } from '#app/ui/Section.tsx'
import { Tag } from '#app/ui/Tag.tsx'
import { toast } from '#app/ui/toast.ts'
import { useRun } from '#app/ui/useRun.ts'
import { keyring } from '#keyring/client/keyring.ts'
import type { WalletAccount } from '#keyring/core/walletAccount.ts'
import type { Holdings } from '#orders/autopilot/resolveMonadToken.ts'
import { vaultAddressOf } from '#orders/autopilot/session/agentKeys.ts'
import { changeAgent } from '#orders/autopilot/vault/whenLanded.ts'

import { useVaultT } from './texts.ts'
import { useAgentVault } from './useAgentVault.ts'
import { VaultControls } from './VaultControls.tsx'
import { VaultHoldings } from './VaultHoldings.tsx'

interface Props {
  account: WalletAccount
  portfolio: Holdings
}

export function AgentVaultPanel({ account, portfolio }: Props) {
  const t = useVaultT()
  const isEnabled = useSettingsStore(({ agent }) => agent.vaultEnabled)
  // Accounts without an EVM address get no panel, since the vault is an EVM one.
  if (!account.evmAddress) return null
  return (
    <Section title={t('vault.title')} aside={<Tag>{t('vault.new')}</Tag>}>
      <div className="z-group">
        <p className="z-note">{t(isEnabled ? 'vault.descOn' : 'vault.descOff')}</p>
        {isEnabled ? (
          <OpenVault key={account.id} account={account} portfolio={portfolio} />
        ) : (
          <CreateButton account={account} />
        )}
      </div>
    </Section>
  )
}

function CreateButton({ account }: Pick<Props, 'account'>) {
  const t = useVaultT()
  const { busy, run } = useRun()
  const create = async () => {
    try {
      // The address is derived first and its value dropped. If that throws, the setting stays off
      // and the user sees the error instead of an enabled vault that has no address.
      await vaultAddressOf({ account, keyring })
      await changeAgent(() => ({ vaultEnabled: true }))
      toast(t('vault.toast.ready'), 'positive')
    } catch (error) {
      toast(humanizeError(error), 'alert', 6000)
    }
  }
  return (
    <Button intent="ghost" busy={busy} onClick={() => void run(create)}>
      {t(busy ? 'vault.busy.creating' : 'vault.create')}
    </Button>
  )
}

function OpenVault({ account, portfolio }: Props) {
  const t = useVaultT()
  const vault = useAgentVault(account)
  return (
    <>
      <VaultHoldings vault={vault} label={t('vault.addrLabel', { path: vaultPathLabel(account) })} />
      <VaultControls account={account} vault={vault} portfolio={portfolio} />
    </>
  )
}

/** An imported key has no path: its vault comes from a hash of it. */
function vaultPathLabel({ id, kind }: WalletAccount): string {
  // The last part of the id is the account index: an hd id ending in ":2" gives
  // m/44'/60'/9001'/2'/0'. An id without a colon is used whole.
  return kind === 'hd' ? `m/44'/60'/9001'/${id.split(':').at(-1)}'/0'` : 'zelvar-agent-vault-v1'
}
