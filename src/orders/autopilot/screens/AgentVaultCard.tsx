/*
 * Shows the agent vault of one account as a card: a badge for its state, a brief list of holdings,
 * and the full controls folded under a "manage" section. One useAgentVault result feeds both
 * children, so they agree on what the vault holds.
 */
import { More } from '#app/ui/More.tsx'
import { Section } from '#app/ui/Section.tsx'
import { Tag } from '#app/ui/Tag.tsx'
import type { WalletAccount } from '#keyring/core/walletAccount.ts'
import type { Holdings } from '#orders/autopilot/resolveMonadToken.ts'

import { useVaultT } from './texts.ts'
import { useAgentVault } from './useAgentVault.ts'
import { VaultControls } from './VaultControls.tsx'
import { VaultHoldings } from './VaultHoldings.tsx'

interface Props {
  account: WalletAccount
  portfolio: Holdings
  hidden: boolean
}

/** It has the controls too, so that revoking and sweeping never wait for a model to load. */
export function AgentVaultCard(props: Props) {
  // The key remounts the card when the account changes, so an open fund form or a chosen duration
  // doesn't carry over to another account's vault.
  return props.account.evmAddress ? <Card key={props.account.id} {...props} /> : null
}

function Card({ account, portfolio, hidden }: Props) {
  const t = useVaultT()
  const vault = useAgentVault(account)
  const { address, status } = vault
  // Nothing is drawn until the vault address is known. The badge comes later, with the status.
  if (!address) return null
  const badge = status && (
    <Tag tone={status.live ? 'good' : undefined}>{t(status.live ? 'vault.armed' : 'vault.off')}</Tag>
  )
  return (
    <Section title={t('vault.title')} aside={badge}>
      <div className="z-group">
        <VaultHoldings vault={vault} label={t('vault.cardNote')} brief hidden={hidden} />
        <More title={t('vault.manage')}>
          <div className="z-group">
            <VaultControls account={account} vault={vault} portfolio={portfolio} />
          </div>
        </More>
      </div>
    </Section>
  )
}
