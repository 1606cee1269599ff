/*
 * Holds everything the owner can do with the vault: fund, sweep, revoke, arm, switch autopilot,
 * collect leftover gas and retry a failed read. VaultControls creates one action and passes it
 * down, so the parts that move money share its blocked state and its outcome. The vault status
 * then picks what appears: the granted policy when live, the arming form when not, and neither
 * until it has loaded.
 */
import { useQueryClient } from '@tanstack/react-query'
import { useState } from 'react'

import { humanizeError } from '#app/i18n/humanizeError.ts'
import { useSettingsStore } from '#app/settings/settings.ts'
import { Button } from '#app/ui/Button.tsx'
import { Notice } from '#app/ui/Notice.tsx'
import { Rows } from '#app/ui/Rows.tsx'
import { Segments } from '#app/ui/Segments.tsx'
import { toast } from '#app/ui/toast.ts'
import { ToggleRow } from '#app/ui/ToggleRow.tsx'
import type { WalletAccount } from '#keyring/core/walletAccount.ts'
import { formatAmount } from '#lib/format/amount.ts'
import { formatUnixTime } from '#lib/format/time.ts'
import { inMon } from '#orders/autopilot/monad.ts'
import type { Holdings } from '#orders/autopilot/resolveMonadToken.ts'
import type { AgentOwner } from '#orders/autopilot/session/agentKeys.ts'
import { armAgentVault, neededMonText } from '#orders/autopilot/vault/armAgentVault.ts'
import { returnGasTanks } from '#orders/autopilot/vault/gasTank.ts'
import type { AgentVaultStatus } from '#orders/autopilot/vault/readAgentVaultStatus.ts'
import { revokeAgentVault, revokeLegacySession } from '#orders/autopilot/vault/revokeAgentVault.ts'
import { sweepAgentVault } from '#orders/autopilot/vault/sweepAgentVault.ts'
import { changeAgent } from '#orders/autopilot/vault/whenLanded.ts'
import { refreshMoney } from '#portfolio/refreshMoney.ts'
import { ActionLines } from '#trading/parts/ActionLines.tsx'

import { FundForm } from './FundForm.tsx'
import { GrantedPolicy } from './GrantedPolicy.tsx'
import { useVaultT } from './texts.ts'
import type { AgentVault } from './useAgentVault.ts'
import { useVaultAction, type VaultAction } from './useVaultAction.ts'

/**
 * In days. The initial choice in Arming has to be one of these, or no segment would be selected.
 */
const DURATIONS = [7, 30, 90]

export function VaultControls({
  account,
  vault,
  portfolio,
}: {
  account: WalletAccount
  vault: AgentVault
  portfolio: Holdings
}) {
  const t = useVaultT()
  // Created once and shared with the children. Separate actions would each know only about their
  // own button, and couldn't hold the others back.
  const action = useVaultAction(account)
  const [isFunding, setFunding] = useState(false)
  const { status, holdings } = vault
  const { button, blocked } = action
  // What happened is said near the button that was pressed.
  const isUpper = ['fund', 'sweep', 'revoke'].includes(action.pressed ?? 'fund')
  // Stays false until the status is known. Tokens alone are enough: with vaultWei 0n and one row
  // of raw 5n it is true, so a vault without MON can still be swept.
  const holdsAnything = !!status && (status.vaultWei > 0n || !!holdings?.rows.some(({ raw }) => raw > 0n))
  // Rows of the vault and of the main portfolio go in together, so one token can occur twice.
  // Either list may still be missing and then counts as empty. The vault's own rows bring in
  // tokens that the main account has never held.
  const sweep = button<string[]>(
    'sweep',
    (owner) => sweepAgentVault(owner, { rows: [...(holdings?.rows ?? []), ...(portfolio?.rows ?? [])] }),
    (hashes) => t('vault.toast.swept', { count: hashes.length }),
  )
  // The outcome lines appear once, above or below the lower sections. Before the first press
  // 'fund' stands in for the missing name, which selects the upper place. A press on 'arm' or
  // 'legacy' moves them to the bottom.
  return (
    <>
      <AutopilotSwitch isLive={status?.live ?? false} />
      <div className="z-chips">
        <Button intent="ghost" disabled={blocked} expanded={isFunding} onClick={() => setFunding(!isFunding)}>
          {t(isFunding ? 'vault.close' : 'vault.fund')}
        </Button>
        <Button intent="ghost" {...sweep} disabled={sweep.disabled || !holdsAnything}>
          {t('vault.sweep')}
        </Button>
        {status?.delegated && (
          <Button intent="bad" {...button('revoke', revokeAgentVault, () => t('vault.toast.revoked'))}>
            {t('vault.revoke')}
          </Button>
        )}
      </div>
      {isFunding && <FundForm action={action} portfolio={portfolio} onFunded={() => setFunding(false)} />}
      {isUpper && <ActionLines action={action} />}
      {status?.live && status.session && (
        <GrantedPolicy status={status} session={status.session} action={action} />
      )}
      {status && !status.live && (
        <Arming status={status} neededWei={vault.toArmWei} action={action} isMain={!isFunding} />
      )}
      <Leftovers vault={vault} action={action} />
      {!isUpper && <ActionLines action={action} />}
      {vault.error && <Unreadable error={vault.error} />}
    </>
  )
}

function AutopilotSwitch({ isLive }: { isLive: boolean }) {
  const t = useVaultT()
  const on = useSettingsStore(({ agent }) => agent.autopilot)
  // Still on after another device has revoked the vault, it would keep auto-trade off.
  if (!isLive && !on) return null
  // Errors are caught here and shown as a toast, so the caller can drop the promise without
  // leaving a rejection unhandled. The switch shows the stored setting, not the click, and so
  // moves only when the setting changes.
  const change = (autopilot: boolean) =>
    changeAgent(() => ({ autopilot })).catch((error: unknown) => toast(humanizeError(error), 'alert', 6000))
  return (
    <Rows>
      <ToggleRow label={t('vault.use')} on={on} onChange={(next) => void change(next)} />
    </Rows>
  )
}

function Arming({
  status: { session, vaultWei },
  neededWei,
  action,
  isMain,
}: {
  status: AgentVaultStatus
  neededWei: bigint
  action: VaultAction
  isMain: boolean
}) {
  const t = useVaultT()
  // The button passes this to armAgentVault as the length of the session. It is local state, so it
  // returns to 30 when the form is mounted again.
  const [days, setDays] = useState(30)
  // Having exactly the needed amount is enough. With 2 MON in the vault and 3 needed, the button
  // is disabled and the hint names the amount; at 3 both restrictions go.
  const isShort = vaultWei < neededWei
  const arm = action.button(
    'arm',
    (owner) => armAgentVault(owner, days),
    () => t('vault.toast.armed'),
  )
  // A session that is present while the vault isn't live is presented as expired, and the button
  // then offers to arm again. The button gives up its primary look while the fund form is open.
  return (
    <>
      <p className="z-note">
        {session
          ? t('vault.expired', { when: formatUnixTime(Number(session.validUntil)) })
          : t('vault.armNote')}
      </p>
      <Segments
        label={t('vault.duration')}
        choices={DURATIONS.map((n) => ({ id: n, text: t('vault.days', { n }) }))}
        chosen={days}
        onChoose={setDays}
        disabled={action.blocked}
      />
      <Button intent={isMain ? 'primary' : 'ghost'} {...arm} disabled={arm.disabled || isShort}>
        {t(session ? 'vault.armAgain' : 'vault.arm')}
      </Button>
      {isShort && <p className="z-note">{t('vault.armHint', { amount: neededMonText(neededWei) })}</p>}
    </>
  )
}

function Leftovers({
  vault: { status, stranded },
  action: { button, busy },
}: {
  vault: AgentVault
  action: VaultAction
}) {
  const t = useVaultT()
  // Tanks of several rotations add up to one figure: 2n and 3n wei give 5n. The sum starts at 0n
  // because wei are bigints, and an empty list then gives 0n, which hides the notice.
  const wei = stranded.reduce((sum, tank) => sum + tank.wei, 0n)
  // The rotations of all listed tanks are passed, as each one identifies the session whose tank is
  // to be emptied.
  const returnGas = button(
    'returnGas',
    (owner: AgentOwner) =>
      returnGasTanks(
        owner,
        stranded.map(({ rotation }) => rotation),
      ),
    () => t('vault.toast.gasReturned'),
  )
  // The gas offer is hidden while another action runs but stays during its own, so its busy button
  // doesn't vanish under the user. The notice about an older session on the main account doesn't
  // depend on the gas.
  return (
    <>
      {wei > 0n && (!busy || returnGas.busy) && (
        <>
          <Notice tone="wait">{t('vault.stranded', { amount: formatAmount(inMon(wei), 3) })}</Notice>
          <Button intent="ghost" {...returnGas}>
            {t('vault.returnGas')}
          </Button>
        </>
      )}
      {status?.legacyOnMain && (
        <>
          <Notice tone="wait">{t('vault.legacy')}</Notice>
          <Button
            intent="bad"
            {...button('legacy', revokeLegacySession, () => t('vault.toast.legacyRevoked'))}
          >
            {t('vault.revokeIt')}
          </Button>
        </>
      )}
    </>
  )
}

function Unreadable({ error }: { error: Error }) {
  const t = useVaultT()
  const queries = useQueryClient()
  // A failed read is retried through the same refresh that renews the vault's other parts. The
  // buttons above stay in place, since an error doesn't replace the controls.
  return (
    <>
      <Notice tone="bad">{humanizeError(error, t('vault.unreadable'))}</Notice>
      <Button intent="ghost" onClick={() => refreshMoney(queries)}>
        {t('vault.retry')}
      </Button>
    </>
  )
}
