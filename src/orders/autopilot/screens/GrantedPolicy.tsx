/*
 * Shows what a live session lets the agent do, and how its gas tank stands. The features, token
 * count, sweep target and expiry are read from the session policy itself, while the signer and
 * tank figures come from the vault status. TankAdvice then turns the status's refill advice into a
 * plain note, a refill button or a top-up button.
 */
import { Button } from '#app/ui/Button.tsx'
import { Facts } from '#app/ui/Facts.tsx'
import { Money } from '#app/ui/Money.tsx'
import { Notice } from '#app/ui/Notice.tsx'
import { Tag } from '#app/ui/Tag.tsx'
import { shortAddress } from '#lib/format/address.ts'
import { formatUnixTime } from '#lib/format/time.ts'
import { isFailure } from '#lib/outcome.ts'
import { UserError } from '#lib/UserError.ts'
import type { AgentOwner } from '#orders/autopilot/session/agentKeys.ts'
import { AUTOPILOT_FEATURES } from '#orders/autopilot/session/autopilotFeatures.ts'
import { describeVaultSession } from '#orders/autopilot/session/buildSessionPolicy.ts'
import { GAS_TANK_REFILL_MON, type GasTankAdvice } from '#orders/autopilot/session/gasTankAdvice.ts'
import { refillGasTank, topUpGasTank } from '#orders/autopilot/vault/gasTank.ts'
import type { AgentVaultStatus } from '#orders/autopilot/vault/readAgentVaultStatus.ts'
import type { SessionPolicy } from '#security/smartAccount/core/sessionPolicy.ts'

import { useVaultT } from './texts.ts'
import type { VaultAction } from './useVaultAction.ts'

export function GrantedPolicy({
  status,
  session,
  action,
}: {
  status: AgentVaultStatus
  session: SessionPolicy
  action: VaultAction
}) {
  const t = useVaultT()
  const { features, tokenCount, sweepTo, expiresAt } = describeVaultSession(session, status.vault)
  // Three decimals are kept: 1.23456 becomes "1.235 MON".
  const tank = `${status.tankMon.toFixed(3)} MON`
  // A granted feature gets a green chip and a missing one is struck through. A retired feature
  // shows only if this session still grants it, so older sessions are described in full.
  return (
    <>
      <div className="z-chips">
        {AUTOPILOT_FEATURES.map(({ id, retired }) =>
          features.includes(id) ? (
            <Tag key={id} tone="good">
              {t(`vault.feature.${id}`)}
            </Tag>
          ) : (
            !retired && (
              <Tag key={id}>
                <s>{t(`vault.feature.${id}`)}</s>
              </Tag>
            )
          ),
        )}
        <Tag>{t('vault.tokensNoCaps', { count: tokenCount })}</Tag>
      </div>
      <Facts
        facts={{
          [t('vault.canSpend')]: t('vault.canSpendAll'),
          [t('vault.canSendTo')]: t('vault.sendTargets', { address: sweepTo ? shortAddress(sweepTo) : '—' }),
          [t('vault.expires')]: formatUnixTime(expiresAt),
          [t('vault.sessionKey')]: shortAddress(status.signer),
          [t('vault.gasTank')]: status.tankLow ? (
            <Money tone="bad">{`${tank} · ${t('vault.low')}`}</Money>
          ) : (
            tank
          ),
        }}
      />
      <TankAdvice advice={status.refill} action={action} />
    </>
  )
}

function TankAdvice({ advice, action: { button } }: { advice: GasTankAdvice; action: VaultAction }) {
  const t = useVaultT()
  const amount = GAS_TANK_REFILL_MON
  // With nothing to do, only the rule is shown and there is no button. Any other advice shows its
  // reason; 'refill' leads to refillGasTank, and what remains to a top-up by the owner.
  if (advice.action === 'none') return <p className="z-note">{t('vault.gasRule', { amount })}</p>
  // The text follows the advice that refill returns, not the one on screen. If the tank no longer
  // needs gas by the time of the press, the answer is 'none' and the toast says the tank is fine.
  const refilled = (acted: GasTankAdvice) =>
    t(acted.action === 'refill' ? 'vault.toast.refilled' : 'vault.toast.tankFine')
  return (
    <>
      <Notice tone="wait">{advice.reason}</Notice>
      {advice.action === 'refill' ? (
        <Button intent="ghost" {...button('refill', refill, refilled)}>
          {t('vault.refillNow')}
        </Button>
      ) : (
        <Button
          intent="ghost"
          {...button(
            'refill',
            (owner) => topUpGasTank(owner, amount),
            () => t('vault.toast.toppedUp'),
          )}
        >
          {t('vault.topUp', { amount })}
        </Button>
      )}
    </>
  )
}

async function refill(owner: AgentOwner) {
  const acted = await refillGasTank(owner)
  // Failures are handed back for the action to deal with, and 'refill' and 'none' go on to the
  // toast. Any other advice means that no refill took place, so its reason is thrown as a
  // UserError instead of being reported as success.
  if (isFailure<GasTankAdvice>(acted) || acted.action === 'refill' || acted.action === 'none') return acted
  throw new UserError(acted.reason)
}
