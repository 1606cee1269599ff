// An aggregator's calldata can't be read here, so a route is confined instead: it may call and have approved only its
// provider's contracts, and never a function that hands out the account's tokens.

import { routes } from '#config/deployment/routes.ts'
import { shortAddress } from '#lib/format/address.ts'
import { type LstVault, MONAD_LSTS } from '#portfolio/core/monadLsts.ts'

import { providerFamily } from './providerFamily.ts'
import { routeRefusal } from './refusals.ts'
import type { EvmExecution } from './route.ts'
import { type RouteInput, tokenCallRefusal } from './tokenCallRefusal.ts'

interface ProviderPolicy {
  readonly spenders: readonly string[]
  /** The only contracts that a route may call. Without the list it may call any, and have that one approved. */
  readonly targets?: readonly string[]
  /** The view function by which the router names its spender. */
  readonly spenderGetter?: string
}

const only = (...contracts: string[]): ProviderPolicy => ({ spenders: contracts, targets: contracts })

const NOTHING = only()

const PROVIDER_POLICIES = {
  zerox: { spenders: routes.spenders.zerox },
  'zerox-bridge': { spenders: routes.spenders.zerox },
  lifi: { spenders: routes.spenders.lifi },
  relay: { spenders: routes.spenders.relay },
  debridge: { spenders: routes.spenders.debridge },
  symbiosis: { spenders: [], spenderGetter: 'metaRouterGateway' },
  monorail: only(routes.monorailRouter),
  candor: only(routes.candor.router, routes.candor.rebateRouter),
  rfq: only(routes.rfqContract.toLowerCase()),
  openocean: { spenders: [] },
  jupiter: NOTHING,
  'zerox-solana': NOTHING,
} satisfies Record<string, ProviderPolicy>

/** Names a deposit into a staking token's own vault, which is no route but runs as one. */
export const vaultDepositName = ({ provider }: Pick<LstVault, 'provider'>): string =>
  `${provider} · mint direct`

const VAULT_POLICIES = MONAD_LSTS.map(
  (vault) => [vaultDepositName(vault), only(vault.address.toLowerCase())] as const,
)

type ProviderFamily = keyof typeof PROVIDER_POLICIES

/** A detail may follow the family: "candor:rebate". */
export type ProviderId = ProviderFamily | `${ProviderFamily}:${string}`

export interface ExecutionContext extends RouteInput {
  /** The account that signs. */
  readonly owner?: string | undefined
  /** What the function named by `spenderGetterFor` answered. */
  readonly routerDeclaredSpender?: string | undefined
}

/** Why an EVM route must not be signed, or nothing. Without the input in `context`, no plain token transfer passes. */
export function checkEvmExecution(
  provider: string,
  execution: EvmExecution,
  context: ExecutionContext = {},
): string | undefined {
  const family = providerFamily(provider)
  const { targets, spenderGetter } = policyOf(provider)
  const target = execution.tx.to.toLowerCase()
  if (targets && !targets.includes(target)) {
    return routeRefusal('target', { target: shortAddress(target, 10), family })
  }
  // An account with an EIP-7702 delegation executes any batch that it sends to itself.
  if (target === context.owner?.toLowerCase()) return routeRefusal('ownAccount')

  const spender = execution.approval?.spender.toLowerCase()
  const declared = spenderGetter && context.routerDeclaredSpender?.toLowerCase()
  if (spender !== undefined && spender !== declared && !allowedSpenders(provider, target).includes(spender)) {
    return routeRefusal('spender', { spender: shortAddress(spender, 10), family })
  }
  return tokenCallRefusal(execution, context)
}

/** In lower case. */
export function allowedSpenders(provider: string, target: string): string[] {
  const { spenders, targets } = policyOf(provider)
  return [...new Set(targets ? spenders : [...spenders, target.toLowerCase()])]
}

/** Any other contract was only named by a quote. */
export const isKnownSpender = (provider: string, spender: string): boolean =>
  policyOf(provider).spenders.includes(spender.toLowerCase())

/** The function to read on the route's target when only the router itself can vouch for the approval's spender. */
export function spenderGetterFor(provider: string, { tx, approval }: EvmExecution): string | undefined {
  if (!approval || allowedSpenders(provider, tx.to).includes(approval.spender.toLowerCase())) return undefined
  return policyOf(provider).spenderGetter
}

function policyOf(provider: string): ProviderPolicy {
  return (
    new Map<string, ProviderPolicy>([...Object.entries(PROVIDER_POLICIES), ...VAULT_POLICIES]).get(
      providerFamily(provider),
    ) ?? NOTHING
  )
}
