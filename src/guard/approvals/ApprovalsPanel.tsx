/*
 * Shows the allowances an account has granted and lets the person withdraw them one by one or all
 * unused ones together. A cached scan supplies the allowances, `useRisks` weighs them against the
 * portfolio and the settings, and the sorted result feeds both the summary and the paged rows.
 * Revocations run in `useRevokes`, which edits the same cached scan, so a withdrawn allowance
 * leaves the list without a new scan. Networks that did not answer are named, and the "none"
 * message is held back while there are any.
 */
import { useQuery } from '@tanstack/react-query'

import { usePanelName } from '#app/guide/features/panelNames.ts'
import type { PanelProps } from '#app/navigation/PanelArgs.ts'
import { useBusyClose } from '#app/session/useBusyClose.ts'
import { enabledNetworks } from '#app/settings/networks.ts'
import { useSettingsStore } from '#app/settings/settings.ts'
import { Button } from '#app/ui/Button.tsx'
import { Empty } from '#app/ui/Empty.tsx'
import { Reason } from '#app/ui/flow/Reason.tsx'
import { Notice } from '#app/ui/Notice.tsx'
import { Pane } from '#app/ui/Pane.tsx'
import { PagedRows } from '#app/ui/PagedRows.tsx'
import { Panel } from '#app/ui/Panel.tsx'
import { PanelBar } from '#app/ui/PanelBar.tsx'
import { Total } from '#app/ui/Total.tsx'
import { WarningBox } from '#app/ui/WarningBox.tsx'
import { CHAINS } from '#core/chains/chains.ts'
import type { Portfolio } from '#portfolio/core/portfolio.ts'

import { AllowanceRow, wholeUsd } from './AllowanceRow.tsx'
import {
  type AllowanceRisk,
  type TokenAllowance,
  allowanceKey,
  allowanceSummary,
  assessAllowances,
} from './core/assessAllowances.ts'
import { scanAllowances } from './scanAllowances.ts'
import { useApprovalsT } from './texts.ts'
import { approvalsKey, useRevokes } from './useRevokes.ts'

/**
 * How long a complete scan is reused before it counts as stale.
 */
const FRESH_MS = 60_000

export function ApprovalsPanel({
  account,
  portfolio,
  onClose,
}: PanelProps<'approvals'> & { portfolio: Portfolio | undefined }) {
  const t = useApprovalsT()
  const title = usePanelName()('approvals')
  // Shares its key with `useRevokes`, which reads and edits this cache entry. With another key,
  // revocations would find no standing allowance and send nothing.
  const scan = useQuery({
    queryKey: approvalsKey(account),
    queryFn: () => scanAllowances(account),
    // A scan with unread networks is stale at once, so the next mount tries again; a complete one
    // is kept for a minute.
    staleTime: ({ state }) => (state.data?.unread.length ? 0 : FRESH_MS),
  })
  const { states, trouble, revoke } = useRevokes(account)
  // A finished revocation leaves its key behind with the value undefined, so those have to be
  // filtered out before counting.
  const running = Object.values(states).filter(Boolean)
  // Only 'revoking' counts as busy here. An 'unsure' one does not, though it still blocks the
  // summary's button through `running`.
  const close = useBusyClose(onClose, running.includes('revoking'))
  const { allowances = [], unread = [] } = scan.data ?? {}
  const risks = useRisks(allowances, portfolio)
  // Exactly the allowances that `allowanceSummary` counts as stale, so the number on the button
  // matches what one press hands to `revoke`.
  const unused = risks.filter(({ freeToRevoke }) => freeToRevoke).map(({ allowance }) => allowance)
  return (
    <Panel label={title} onClose={close}>
      <PanelBar title={title} onClose={close} />
      <p className="z-text">
        {t('approvals.intro', { count: CHAINS.filter(({ kind }) => kind === 'evm').length })}
      </p>
      <p className="z-note">{t('approvals.scope')}</p>
      {!scan.data && <Notice tone="wait">{t('approvals.scanning')}</Notice>}
      {unread.length > 0 && (
        <>
          <Notice tone="wait" icon="offline">
            {t('approvals.unread', { networks: unread.join(', ') })}
          </Notice>
          <Button intent="ghost" busy={scan.isFetching} onClick={() => void scan.refetch()}>
            {t('approvals.again')}
          </Button>
        </>
      )}
      {scan.data && risks.length === 0 && unread.length === 0 && <Empty title={t('approvals.none')} />}
      {trouble && (
        <WarningBox tone="bad">
          <Reason {...trouble} />
        </WarningBox>
      )}
      {risks.length > 0 && (
        <>
          <Summary risks={risks} blocked={running.length > 0} onRevokeUnused={() => void revoke(unused)} />
          <PagedRows items={risks}>
            {(risk) => (
              <AllowanceRow
                key={allowanceKey(risk.allowance)}
                risk={risk}
                state={states[allowanceKey(risk.allowance)]}
                onRevoke={() => void revoke([risk.allowance])}
              />
            )}
          </PagedRows>
        </>
      )}
    </Panel>
  )
}

/**
 * Joins the allowances with what the portfolio says is held. It calls a store hook, so it must run
 * on each render, even before the scan has data.
 */
function useRisks(allowances: readonly TokenAllowance[], portfolio: Portfolio | undefined) {
  const enabled = enabledNetworks(useSettingsStore())
  // A missing row proves that a token isn't held only if its network was really read: portfolio
  // loaded, network enabled, not pending and without error. If Base is still pending, its absent
  // tokens become 'risk.unknown' and not 'risk.notHeld', which keeps them out of the bulk
  // revocation.
  const isKnown = (id: string) =>
    portfolio !== undefined &&
    enabled.some((network) => network.id === id) &&
    !portfolio.pendingChains?.includes(id) &&
    !portfolio.chainErrors.some(({ chainId }) => chainId === id)
  const holdings = (portfolio?.rows ?? []).map(({ chainId, token, ui, usd }) => ({
    chainId,
    address: token.address,
    ui,
    usd,
  }))
  return assessAllowances(allowances, holdings, isKnown)
}

/**
 * Takes the assessed risks and shows the sum the spenders can reach, with the bulk button only if
 * something is unused.
 */
function Summary({
  risks,
  blocked,
  onRevokeUnused,
}: {
  risks: readonly AllowanceRisk[]
  blocked: boolean
  onRevokeUnused: () => void
}) {
  const t = useApprovalsT()
  const { totalExposureUsd, staleCount: count } = allowanceSummary(risks)
  // A zero total with unknown holdings among the risks is shown as a dash, since "$0" would claim
  // too much. Once another allowance exposes $30, that sum is shown even if some stay unknown.
  const isUnknown = totalExposureUsd === 0 && risks.some(({ reason }) => reason === 'risk.unknown')
  return (
    <Pane>
      <p className="z-sub">{t('approvals.reachable')}</p>
      <Total>{isUnknown ? '—' : wholeUsd(totalExposureUsd)}</Total>
      <p className="z-note">{t('approvals.reachableNote')}</p>
      {count > 0 && (
        <Button intent="ghost" disabled={blocked} onClick={onRevokeUnused}>
          {t(count === 1 ? 'approvals.revokeStale.one' : 'approvals.revokeStale.other', { count })}
        </Button>
      )}
    </Pane>
  )
}
