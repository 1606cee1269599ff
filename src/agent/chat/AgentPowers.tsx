/*
 * Draws the foldable settings below the conversation: web research and receipt anchoring, a switch
 * for each offered tool, auto-trade from the main wallet, and a vault panel if a slot supplies
 * one. Values are read from the settings store or from the permissions passed in, and changes go
 * back through changeAgentSettings, which merges them into what is stored at that moment. No
 * switch keeps a copy of its own; just the folds and the number being typed are local state.
 */
import { type ComponentType, createElement, type ReactNode, useLayoutEffect, useRef, useState } from 'react'

import { changeAgentSettings } from '#agent/changeAgentSettings.ts'
import { type AgentPermissions, enabledAgentTools } from '#agent/prompt/permissions.ts'
import { joinSentences } from '#app/i18n/joinSentences.ts'
import { usePanels } from '#app/navigation/usePanels.ts'
import { useSlot } from '#app/navigation/useSlot.ts'
import { useSettingsStore } from '#app/settings/settings.ts'
import { LinkButton } from '#app/ui/LinkButton.tsx'
import { More } from '#app/ui/More.tsx'
import { NumberField } from '#app/ui/NumberField.tsx'
import { Rows } from '#app/ui/Rows.tsx'
import { Section } from '#app/ui/Section.tsx'
import { ToggleRow } from '#app/ui/ToggleRow.tsx'
import { AGENT_TOOL_NAMES, AGENT_TOOLS } from '#core/agent/agentTools.ts'
import { hostHas } from '#config/deployment/backend.ts'
import { WALLET_AGENT_ID } from '#config/deployment/agentIdentity.ts'
import type { WalletAccount } from '#keyring/core/walletAccount.ts'
import { AUTOPILOT_MAX_USD } from '#orders/agentLimits.ts'
import type { Portfolio } from '#portfolio/core/portfolio.ts'

import { useChatT } from './texts.ts'

/**
 * Declaration merging adds this slot to the shared Slots type, so useSlot knows the panel's props.
 * The portfolio may be undefined, and a panel has to cope with that.
 */
declare module '#app/navigation/useSlot.ts' {
  interface Slots {
    AgentVaultPanel: ComponentType<{ account: WalletAccount; portfolio: Portfolio | undefined }>
  }
}

export function AgentPowers({
  account,
  permissions,
  portfolio,
}: {
  account: WalletAccount
  permissions: AgentPermissions
  portfolio: Portfolio | undefined
}) {
  const t = useChatT()
  const { has } = usePanels()
  const { webResearch, anchorReceipts } = useSettingsStore((settings) => settings.agent)
  const vaultPanel = useSlot('AgentVaultPanel')
  // The auto-trade section appears just when a mode named autotrade is registered. With an empty
  // slot this is undefined and nothing is drawn.
  const hasAutotrade = useSlot('unattendedModes')?.some(({ who }) => who === 'autotrade')
  return (
    <Fold title={t('tab.powers')}>
      <Rows>
        {hostHas('/websearch') && (
          <ToggleRow
            label={t('tab.web.title')}
            note={t('tab.web.desc')}
            on={webResearch}
            onChange={(on) => void changeAgentSettings(() => ({ webResearch: on }))}
          />
        )}
        {has('receipts') && WALLET_AGENT_ID > 0n && (
          <ToggleRow
            label={t('tab.anchor.title')}
            note={t('tab.anchor.desc')}
            on={anchorReceipts}
            onChange={(on) => void changeAgentSettings(() => ({ anchorReceipts: on }))}
          />
        )}
      </Rows>
      <ToolSwitches permissions={permissions} />
      {hasAutotrade && <MainAutotrade />}
      {vaultPanel && createElement(vaultPanel, { account, portfolio })}
    </Fold>
  )
}

/** The conversation holds on to its end, so what unfolds would push its own title out of sight. */
function Fold({ title, children }: { title: string; children: ReactNode }) {
  const [open, setOpen] = useState(false)
  const box = useRef<HTMLDivElement>(null)
  // A layout effect runs once the content is in the DOM but before the browser paints, so the
  // title is brought back without a visible jump. With 'nearest' a title already in view doesn't
  // move.
  useLayoutEffect(() => {
    if (open) box.current?.querySelector('summary')?.scrollIntoView({ block: 'nearest' })
  }, [open])
  return (
    <div ref={box}>
      <More title={title} open={open} onToggle={setOpen}>
        {open && <div className="z-stack">{children}</div>}
      </More>
    </div>
  )
}

function ToolSwitches({ permissions }: { permissions: AgentPermissions }) {
  const t = useChatT()
  // Without a list of offered tools, all known ones are shown.
  const { offeredTools = AGENT_TOOL_NAMES, disabledTools } = permissions
  const enabled = enabledAgentTools(permissions)
  const tools = offeredTools.map((name) => AGENT_TOOLS[name])
  // The new list is built from the stored settings inside the update, not from the permissions of
  // this render, so two quick switches don't undo each other. Filtering the name out first keeps
  // it from being listed twice.
  const switchTool = (name: string, on: boolean) =>
    changeAgentSettings((agent) => ({
      disabledTools: [...agent.disabledTools.filter((other) => other !== name), ...(on ? [] : [name])],
    }))
  return (
    <Fold title={`${t('tab.sw.title')} · ${t('tab.sw.count', { on: enabled.length, total: tools.length })}`}>
      {[...new Set(tools.map(({ group }) => group))].map((group) => (
        <Section key={group} title={t(`tab.sw.group.${group}`)}>
          <Rows>
            {tools
              .filter((tool) => tool.group === group)
              .map(({ name, summary }) => {
                const on = !disabledTools.includes(name)
                // A tool can be switched on and still be missing from the enabled ones because
                // another permission holds it back. The note then says so, while the switch keeps
                // showing the user's own choice.
                const note = on && !enabled.includes(name) ? `${summary} — ${t('tab.sw.gated')}` : summary
                return (
                  <ToggleRow
                    key={name}
                    label={name}
                    note={note}
                    on={on}
                    onChange={(next) => void switchTool(name, next)}
                  />
                )
              })}
          </Rows>
        </Section>
      ))}
    </Fold>
  )
}

/**
 * A null maxTradeUsd means no limit of the user's own. With auto-trade on the field then shows
 * AUTOPILOT_MAX_USD, but nothing is stored until a number is typed, and larger numbers are cut to
 * that maximum. Once stored, the cap stays visible with auto-trade off, until the link sets it
 * back to null.
 */
function MainAutotrade() {
  const t = useChatT()
  const { mainAutotrade, autopilot, maxTradeUsd, mainAutotradeDailyUsd } = useSettingsStore(
    (settings) => settings.agent,
  )
  return (
    <div className="z-stack agent-autotrade" data-tone={mainAutotrade ? 'wait' : undefined}>
      <Rows>
        <ToggleRow
          label={t('tab.main.title')}
          note={joinSentences(t('tab.main.desc'), autopilot && t('tab.main.vaultOn'))}
          on={mainAutotrade}
          onChange={(on) => void changeAgentSettings(() => ({ mainAutotrade: on }))}
        />
      </Rows>
      {(mainAutotrade || maxTradeUsd !== null) && (
        <Cap
          label={t('tab.main.perTrade')}
          usd={maxTradeUsd ?? AUTOPILOT_MAX_USD}
          onChange={(usd) =>
            void changeAgentSettings(() => ({ maxTradeUsd: Math.min(AUTOPILOT_MAX_USD, usd) }))
          }
        />
      )}
      {/* It holds for every proposal, also while nothing trades by itself. */}
      {maxTradeUsd !== null && (
        <LinkButton onClick={() => void changeAgentSettings(() => ({ maxTradeUsd: null }))}>
          {t('tab.main.noLimit')}
        </LinkButton>
      )}
      {mainAutotrade && (
        <Cap
          label={t('tab.main.perDay')}
          usd={mainAutotradeDailyUsd}
          onChange={(usd) => void changeAgentSettings(() => ({ mainAutotradeDailyUsd: usd }))}
        />
      )}
    </div>
  )
}

/** Shows what is typed while it has the focus, and otherwise what is stored. */
function Cap({ label, usd, onChange }: { label: string; usd: number; onChange: (usd: number) => void }) {
  const [typed, setTyped] = useState<string>()
  const type = (text: string) => {
    setTyped(text)
    const value = Number(text)
    // Half-typed text stays in the field without being stored. For 0.5, the steps 0 and 0. both
    // give zero and are skipped, and 0.5 is passed on. An emptied field also counts as zero, so
    // the last valid cap remains.
    if (Number.isFinite(value) && value > 0) onChange(value)
  }
  // Blur bubbles in React, so the wrapper hears the field lose focus and the stored number
  // replaces the typed text.
  return (
    <div onBlur={() => setTyped(undefined)}>
      <NumberField label={label} unit="USD" value={typed ?? String(usd)} onChange={type} />
    </div>
  )
}
