import { isAndroidApp } from '#app/session/platform/nativeShell.ts'
import { lazyScreen } from '#app/ui/lazyScreen.ts'
import { hostHas } from '#config/deployment/backend.ts'
import { AUTO_TRADE_MODES } from '#orders/autotrade/autoTradeModes.ts'
import { needsNoReview } from '#orders/agentLimits.ts'
import { prefillFromAction } from '#orders/orderPrefill.ts'
import { sellExactly } from '#shell/wiring/exactTrades.ts'
import { holdingNamed } from '#shell/wiring/holdingOf.ts'
import type { LinkReader, RoomWiring, ToolRow } from '#shell/wiring/RoomWiring.ts'

/** `?propose=…`, from a tapped alert. It takes the road of any proposal, so it names no panel here. */
const proposal: LinkReader = async (address) => {
  const payload = address.searchParams.get('propose')
  if (payload === null) return undefined
  address.searchParams.delete('propose')
  const { acceptProposal } = await import('#orders/intake/acceptProposal.ts')
  acceptProposal(payload, 'link').catch(console.error)
  return undefined
}

const newRule: ToolRow = (action, rows) => ({
  view: 'orders',
  args: { initial: prefillFromAction(action, holdingNamed(rows, action['token'], action['chain'])) },
})

const hasWatches = () => hostHas('/watch')

export const wiring: RoomWiring = {
  goesWithWallet: async (accounts) => (await import('#orders/goesWithWallet.ts')).goesWithWallet(accounts),
  panels: {
    orders: {
      width: 'two',
      load: () => import('#orders/panel/OrdersPanel.tsx').then((file) => file.OrdersPanel),
    },
    limits: {
      width: 'two',
      available: hasWatches,
      load: () => import('#orders/watches/screens/LimitOrders.tsx').then((file) => file.LimitOrders),
    },
  },
  services: [
    { load: () => import('#orders/loop/runOrdersLoop.ts').then((file) => file.runOrdersLoop) },
    {
      when: ({ agent }) => !agent.vaultEnabled,
      load: async () => {
        const { findAgentVault } = await import('#orders/autopilot/vault/findAgentVault.ts')
        return (host) => {
          findAgentVault(host).catch(console.error)
          return () => undefined
        }
      },
    },
    {
      when: isAndroidApp,
      load: () => import('#orders/intake/runNativeIntake.ts').then((file) => file.runNativeIntake),
    },
  ],
  cards: [
    {
      label: 'Waiting hits',
      places: ['notices', 'simpleNotices'],
      load: () => import('#orders/panel/WaitingHits.tsx').then((file) => file.WaitingHits),
    },
    {
      label: 'Agent vault',
      places: ['positions', 'simpleHoldings'],
      when: ({ agent }) => agent.vaultEnabled,
      load: () => import('#orders/autopilot/screens/AgentVaultCard.tsx').then((file) => file.AgentVaultCard),
    },
  ],
  links: [proposal],
  tools: {
    protect_position: newRule,
    set_rule: newRule,
    watch: ({ kind, token, chain, side, target, amount }) => ({
      view: 'limits',
      args: { initial: { kind, token, chain, side, target, amount } },
    }),
    sell: sellExactly,
  },
  slots: {
    AgentVaultPanel: lazyScreen(() =>
      import('#orders/autopilot/screens/AgentVaultPanel.tsx').then((file) => file.AgentVaultPanel),
    ),
    unattendedModes: [
      {
        who: 'autopilot',
        applies: (action, { autopilot }) => autopilot && needsNoReview(action),
        load: () => import('#orders/autopilot/runAutopilotAction.ts').then((file) => file.runAutopilotAction),
      },
      ...AUTO_TRADE_MODES,
    ],
    ...(hasWatches() && {
      PriceAlertBlock: lazyScreen(() =>
        import('#orders/watches/screens/PriceAlertBlock.tsx').then((file) => file.PriceAlertBlock),
      ),
    }),
  },
}
