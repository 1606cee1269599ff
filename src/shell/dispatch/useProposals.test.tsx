import 'fake-indexeddb/auto'
import { act, renderHook, waitFor } from '@testing-library/react'
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest'

import { requestProposal, useProposalRequest } from '#app/session/proposalRequest.ts'
import { useWalletStore } from '#app/session/useWalletStore.ts'
import { DEFAULT_SETTINGS } from '#app/settings/defaultSettings.ts'
import { createSettingsStore, useSettingsStore } from '#app/settings/settings.ts'
import { currentToasts, toastListeners } from '#app/ui/toast.ts'
import type { AgentAction } from '#core/agent/agentAction.ts'
import type { WalletAccount } from '#keyring/core/walletAccount.ts'
import { kvStore } from '#lib/kvStore.ts'
import { pause } from '#lib/pause.ts'
import type { AutopilotOutcome, UnattendedMode } from '#orders/unattendedModes.ts'
import type { Portfolio } from '#portfolio/core/portfolio.ts'
import { listReceipts } from '#receipts/receiptStore.ts'
import { settleReceipt } from '#receipts/settleReceipt.ts'
import { useMainView } from '#shell/useMainView.ts'

import { useProposals } from './useProposals.ts'

const swap = { tool: 'swap', from: 'MON', to: 'USDC', amount: '$20' }
const LOADED = { rows: [] } as unknown as Portfolio
const said: string[] = []
toastListeners.add((list) => said.push(...list.slice(-1).map(({ text }) => text)))

beforeEach(async () => {
  said.length = 0
  await kvStore.clear()
  useSettingsStore.setState({ uiMode: 'power', agent: { ...DEFAULT_SETTINGS.agent, maxTradeUsd: 50 } })
})

function wallet(
  run?: () => Promise<AutopilotOutcome>,
  portfolio: Portfolio | null = LOADED,
  applies: UnattendedMode['applies'] = () => true,
) {
  const modes: UnattendedMode[] = run ? [{ who: 'autopilot', applies, load: async () => run }] : []
  const { result, rerender, unmount } = renderHook(
    (loaded) => {
      const [state, does] = useMainView()
      const open = { account: {} as WalletAccount, portfolio: loaded ?? undefined, holdings: [], modes }
      return { main: state, does, propose: useProposals(state.view, does, open) }
    },
    { initialProps: portfolio },
  )
  return {
    result,
    rerender,
    lock: unmount,
    propose: (action: AgentAction) => result.current.propose(action),
    main: () => result.current.main,
  }
}

const toasts = () => said.join('\n')
const decisions = async () => (await listReceipts()).map(({ decision }) => decision.status)

test('a receipt is declined when its panel is replaced or closed', async () => {
  const { result, propose, main } = wallet()
  propose(swap)
  await waitFor(() => expect(main()).toMatchObject({ view: 'swap' }))
  await waitFor(async () => expect(await decisions()).toEqual(['proposed']))
  propose({ tool: 'pay', amount: '5', to: 'mira.eth' })
  await waitFor(() => expect(main()).toMatchObject({ view: 'pay' }))
  await waitFor(async () => expect(await decisions()).toEqual(['proposed', 'declined']))
  act(() => result.current.does.close())
  await waitFor(async () => expect(await decisions()).toEqual(['declined', 'declined']))
})

test('a proposal opens over the conversation, which is there again afterwards', async () => {
  const { result, propose, main } = wallet()
  act(() => result.current.does.go('agent'))
  propose(swap)
  await waitFor(() => expect(main()).toMatchObject({ view: 'swap', tab: 'agent' }))
  act(() => result.current.does.close())
  expect(main()).toMatchObject({ view: 'none', tab: 'agent' })
})

const byHand = { chainId: 'monad', hash: '0x1', summary: 'another swap' }

test('after a lock only the trade that was under way approves the proposal', async () => {
  const { propose, main, lock } = wallet()
  propose(swap)
  await waitFor(() => expect(main()).toMatchObject({ view: 'swap' }))
  await waitFor(async () => expect(await decisions()).toEqual(['proposed']))
  const begunAtMs = Date.now()
  lock()
  expect(await settleReceipt('swap', byHand)).toBeNull()
  expect(await settleReceipt('swap', byHand, begunAtMs)).not.toBeNull()
})

test.each<[AgentAction, string]>([
  [{ ...swap, amount: '$51' }, 'over the $50.00 limit'],
  [{ tool: 'perps' }, 'nothing was opened'],
  [{ tool: 'open', screen: 'constructor' }, 'nothing was opened'],
])('%o opens nothing', async (action, text) => {
  const { propose, main } = wallet()
  propose(action)
  await waitFor(() => expect(toasts()).toContain(text))
  await waitFor(() => expect(main()).toMatchObject({ view: 'none' }))
  await waitFor(async () => expect(await decisions()).toEqual([]))
})

test.each<[AgentAction, object]>([
  [{ tool: 'open', screen: 'add_funds' }, { view: 'buycard' }],
  [{ tool: 'open', screen: 'cash_out' }, { view: 'cashout' }],
  [
    { tool: 'open', screen: 'stocks' },
    { view: 'discover', args: { initialView: 'stocks' } },
  ],
  [
    { tool: 'open', screen: 'nfts' },
    { view: 'none', tab: 'nfts' },
  ],
  [
    { tool: 'near_stake', validator: 'a.near' },
    { view: 'nearstake', args: { initial: { mode: 'validator' } } },
  ],
])('%o leads to %o without a receipt', async (action, state) => {
  const { propose, main } = wallet()
  propose(action)
  await waitFor(() => expect(main()).toMatchObject(state))
  await waitFor(async () => expect(await decisions()).toEqual([]))
})

const no = { ran: false, refusal: false, reason: 'Why.' } as const

test.each<[AutopilotOutcome | Error, string, string]>([
  [{ ran: true, hash: '0x1', summary: 'Swapped' }, 'Autopilot ran it: Swapped', 'none'],
  [{ ...no, sent: true }, 'stopped partway', 'none'],
  [{ ...no, waits: true, reason: 'Another trade runs.' }, 'Another trade runs.', 'none'],
  [{ ...no, unconfirmedHash: '0x1234567890' }, '0x12345678…', 'none'],
  [new Error('who knows'), 'may have been sent', 'none'],
  [{ ...no, refusal: true }, 'the policy says no. Why.', 'swap'],
  [no, 'nothing was sent', 'swap'],
])('an unattended run that ends in %o says "%s" and opens %s', async (outcome, text, view) => {
  const { propose, main } = wallet(() =>
    outcome instanceof Error ? Promise.reject(outcome) : Promise.resolve(outcome),
  )
  propose(swap)
  await waitFor(() => {
    currentToasts().at(-1)?.act?.run()
    expect(toasts()).toContain(text)
  })
  await waitFor(async () => expect(await decisions()).toEqual(['proposed']))
  await waitFor(() => expect(main()).toMatchObject({ view }))
  expect((await settleReceipt('swap', byHand)) !== null, 'a swap by hand approves it').toBe(view === 'swap')
})

test('what another tab has switched off asks here, too', async () => {
  const run = vi.fn<() => never>()
  useSettingsStore.setState(({ agent }) => ({ agent: { ...agent, autopilot: true } }))
  const { propose, main } = wallet(run, LOADED, (_, { autopilot }) => autopilot)
  await createSettingsStore().getState().update({ agent: DEFAULT_SETTINGS.agent })
  propose(swap)
  await waitFor(() => expect(main()).toMatchObject({ view: 'swap' }))
  expect(run).not.toHaveBeenCalled()
})

test('a proposal that waited for another account’s balances doesn’t open under this one', async () => {
  useWalletStore.setState({ account: { id: 'b' } as WalletAccount })
  onTestFinished(() => useWalletStore.setState({ account: null }))
  const { main } = wallet()
  act(() => requestProposal(swap, 'engine'))
  await pause(50)
  expect([main().view, useProposalRequest.getState().request]).toEqual(['none', null])
})

test('a sale by link waits for the holdings, and never runs unattended', async () => {
  const run = vi.fn<() => never>()
  const { rerender, main } = wallet(run, null)
  act(() => requestProposal({ tool: 'sell', token: 'MON' }, 'link'))
  const held = { token: { symbol: 'MON', address: 'native' }, ui: 1, usd: 1 }
  // Another network was faster.
  rerender({ rows: [], pendingChains: ['monad'] } as unknown as Portfolio)
  await pause(50)
  rerender({ rows: [held], pendingChains: ['base'] } as unknown as Portfolio)
  await waitFor(() => expect(main()).toMatchObject({ view: 'sell', args: { initial: held } }))
  expect(run).not.toHaveBeenCalled()
})
