import './orders.css'

import { useQuery } from '@tanstack/react-query'
import { useEffect, useState } from 'react'

import { usePanelName } from '#app/guide/features/panelNames.ts'
import { ageText } from '#app/i18n/ageText.ts'
import { humanizeError } from '#app/i18n/humanizeError.ts'
import type { PanelProps } from '#app/navigation/PanelArgs.ts'
import { isBackgroundServiceRunning } from '#app/session/platform/backgroundService.ts'
import { isAndroidApp } from '#app/session/platform/nativeShell.ts'
import { useSettingsStore } from '#app/settings/settings.ts'
import { BigButton } from '#app/ui/BigButton.tsx'
import { Button } from '#app/ui/Button.tsx'
import { Columns } from '#app/ui/Columns.tsx'
import { GhostRows } from '#app/ui/GhostRows.tsx'
import { lazyScreen } from '#app/ui/lazyScreen.ts'
import { Notice } from '#app/ui/Notice.tsx'
import { Panel } from '#app/ui/Panel.tsx'
import { PanelBar } from '#app/ui/PanelBar.tsx'
import { Section } from '#app/ui/Section.tsx'
import { toast } from '#app/ui/toast.ts'
import { HeldRows } from '#app/ui/trade/HeldRows.tsx'
import { useRun } from '#app/ui/useRun.ts'
import type { WalletAccount } from '#keyring/core/walletAccount.ts'
import { formatClock } from '#lib/format/time.ts'
import { useVaultHoldings } from '#orders/autopilot/screens/useVaultHoldings.ts'
import { isVaultIdle } from '#orders/autopilot/vault/isVaultIdle.ts'
import { useEngineT } from '#orders/engine/texts.ts'
import { lastOrdersTick, onTick } from '#orders/loop/ordersLoop.ts'
import { isForVault, isVaultSale, type OrderRule, ownerOf } from '#orders/rules/core/orderRule.ts'
import { isOver, isWatched, needsPerson } from '#orders/rules/core/ruleState.ts'
import { listRules, onOrdersChange } from '#orders/rules/ruleStore.ts'
import type { Portfolio } from '#portfolio/core/portfolio.ts'

import { BackgroundWatcher } from './BackgroundWatcher.tsx'
import { HitNotice } from './HitNotice.tsx'
import { RuleForm } from './RuleForm.tsx'
import { RuleRow } from './RuleRow.tsx'
import { useOrdersT } from './texts.ts'

const AgentVaultCard = lazyScreen(() =>
  import('#orders/autopilot/screens/AgentVaultCard.tsx').then((file) => file.AgentVaultCard),
)

/** For what another tab's pass changes, and for the time of the last check. */
const REREAD_MS = 3000

export function OrdersPanel({
  account,
  portfolio,
  initial,
  onClose,
}: PanelProps<'orders'> & { portfolio: Portfolio | undefined }) {
  const t = useOrdersT()
  const title = usePanelName()('orders')
  const engineT = useEngineT()
  const owner = ownerOf(account)
  const { autopilot } = useSettingsStore((settings) => settings.agent)
  const vaultHoldings = useVaultHoldings(account, autopilot)
  const { privacyMode, autoLockMinutes } = useSettingsStore()
  // A prefill serves one rule: a second one is the person's own, and settles no proposal.
  const [form, setForm] = useState(initial?.subject || initial?.kind ? { initial } : undefined)
  const { data, isError, refetch } = useQuery({
    queryKey: ['order-rules', owner],
    queryFn: async () => ({ rules: await listRules(owner), last: lastOrdersTick() }),
    refetchInterval: REREAD_MS,
    networkMode: 'always',
    gcTime: 0,
  })
  useEffect(() => onOrdersChange(() => void refetch()), [refetch])

  const hasVaultRules = data?.rules.some(isForVault) ?? false
  const { data: isIdle = false } = useQuery({
    queryKey: ['agent-vault', account.id, 'idle', autopilot],
    queryFn: () => isVaultIdle({ account }),
    enabled: autopilot || hasVaultRules,
  })

  const armedCount = data?.rules.filter(isWatched).length ?? 0
  const { unpriced = 0, unpricedSince } = data?.last.report ?? {}

  return (
    <Panel label={title} onClose={onClose}>
      <PanelBar title={title} onClose={onClose} />
      <Columns>
        <>
          {isAndroidApp() && <BackgroundWatcher orderCount={armedCount} />}
          {!isBackgroundServiceRunning() && (
            <Notice icon="lock">
              {t('orders.untilLock', { time: ageText(Math.max(1, autoLockMinutes) * 60_000) })}
            </Notice>
          )}
          {privacyMode && <Notice tone="wait">{t('orders.noPrices')}</Notice>}
          <p className="z-note">{t(autopilot ? 'orders.intro.on' : 'orders.intro.off')}</p>
          {form ? (
            <RuleForm
              owner={owner}
              vault={autopilot ? { holdings: vaultHoldings } : undefined}
              portfolio={portfolio}
              initial={form.initial}
              onDone={() => setForm(undefined)}
            />
          ) : (
            <BigButton onClick={() => setForm({ initial: {} })}>{t('orders.newRule')}</BigButton>
          )}
        </>
        <>
          {!isAndroidApp() && <HitNotice />}
          <CheckLine
            at={(data?.last ?? lastOrdersTick()).at}
            armed={armedCount}
            onChecked={() => void refetch()}
          />
          {unpriced > 0 && !privacyMode && (
            <Notice tone="wait">
              {unpricedSince
                ? t('orders.unpricedSince', { count: unpriced, time: formatClock(unpricedSince) })
                : t('orders.unpriced', { count: unpriced })}
            </Notice>
          )}
          {isIdle && <Notice tone="bad">{engineT('vaultIdle')}</Notice>}
          {isError && (
            <Notice tone="bad" again={() => void refetch()}>
              {t('orders.unreadable')}
            </Notice>
          )}
          {data ? (
            <RuleSections
              rules={data.rules}
              account={account}
              portfolio={portfolio}
              last={data.last}
              isIdle={isIdle}
            />
          ) : (
            !isError && <GhostRows />
          )}
        </>
      </Columns>
    </Panel>
  )
}

function CheckLine({ at, armed, onChecked }: { at: number; armed: number; onChecked: () => void }) {
  const t = useOrdersT()
  const { busy, run } = useRun({ onError: (error) => toast(humanizeError(error), 'alert') })
  const check = async () => {
    const report = await onTick().finally(onChecked)
    // Another pass has the turn, in this tab or another.
    if (!report) return toast(t('orders.notNow'), 'alert')
    const { evaluated: count, fired } = report
    const outcome = fired > 0 ? 'checkedFired' : 'checked'
    return toast(t(`orders.${outcome}.${count === 1 ? 'one' : 'other'}`, { count, fired }))
  }
  return (
    <div className="orders-line">
      <p className="z-note">
        {at ? t('orders.lastCheck', { time: formatClock(at) }) : t('orders.notChecked')}
        {armed > 0 && ` · ${t('orders.watched', { count: armed })}`}
      </p>
      <Button intent="ghost" disabled={busy} onClick={() => void run(check)}>
        {t(busy ? 'orders.checking' : 'orders.checkNow')}
      </Button>
    </div>
  )
}

function RuleSections({
  rules,
  account,
  portfolio,
  last,
  isIdle,
}: {
  rules: readonly OrderRule[]
  account: WalletAccount
  portfolio: Portfolio | undefined
  last: ReturnType<typeof lastOrdersTick>
  /** The agent vault's rules no longer trade. */
  isIdle: boolean
}) {
  const t = useOrdersT()
  const needsVault = isIdle || rules.some((rule) => needsPerson(rule) && isVaultSale(rule))
  const rows = (belongs: (rule: OrderRule) => boolean) =>
    rules.filter(belongs).map((rule) => <RuleRow key={rule.id} {...{ rule, portfolio, last }} />)
  const [alerting, armed, history] = [
    rows(needsPerson),
    rows((rule) => !isOver(rule) && !needsPerson(rule)),
    rows(isOver),
  ]
  return (
    <HeldRows className="z-group">
      {alerting.length > 0 && (
        <Section key="needsYou" title={t('orders.section.needsYou')}>
          <HeldRows className="z-stack">{alerting}</HeldRows>
        </Section>
      )}
      {needsVault && (
        <AgentVaultCard key="vault" account={account} portfolio={portfolio ?? { rows: [] }} hidden={false} />
      )}
      <Section key="armed" title={t('orders.section.armed', { count: armed.length })}>
        <HeldRows className="z-stack" none={<p className="z-note">{t('orders.empty')}</p>}>
          {armed}
        </HeldRows>
      </Section>
      {history.length > 0 && (
        <Section key="history" title={t('orders.section.history')}>
          <HeldRows className="z-stack">{history}</HeldRows>
        </Section>
      )}
    </HeldRows>
  )
}
