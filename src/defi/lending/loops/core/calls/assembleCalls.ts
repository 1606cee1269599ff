// A plan's calls in their order: the permissions that the router needs, the router, and their withdrawal.

import { type Address, type Hex, isAddressEqual, maxUint256 } from 'viem'

import { LOOP_CONTRACTS } from '#config/deployment/loops.ts'
import { eulerSubAccount } from '#defi/lending/loops/core/plan/eulerMaths.ts'

import {
  approveCall,
  approveDelegationCall,
  type LoopCall,
  loopCall,
  setAccountOperatorCall,
  setAuthorizationCall,
  setEModeCall,
} from './permissionCalls.ts'
import * as routers from './routerCalls.ts'

interface Shared {
  readonly router: Address
  readonly deauthorize?: boolean
  readonly state: {
    readonly allowance?: bigint
    readonly eMode?: number
    readonly delegation?: bigint
    readonly morphoAuthorized?: boolean
    readonly eulerOperator?: boolean
  }
}

type OnMorpho<Params> = { adapter: 'morpho'; morpho: Address; params: Params }
type OnEuler<Params> = { adapter: 'euler'; evc: Address; params: Params }

export type OpenCalls = Shared & { readonly native?: boolean } & (
    | { adapter: 'neverland'; pool: Address; variableDebtToken: Address; params: routers.NeverlandOpen }
    | OnMorpho<routers.MorphoOpen>
    | OnEuler<routers.EulerOpen>
  )

export type CloseCalls = Shared &
  (
    | { adapter: 'neverland'; aToken: Address; aTokenAllowance: bigint; params: routers.NeverlandClose }
    | OnMorpho<routers.MorphoClose>
    | OnEuler<routers.EulerClose>
  )

export function buildOpenCalls(
  owner: Address,
  plan: OpenCalls,
  wmon: Address = LOOP_CONTRACTS.WMON,
): LoopCall[] {
  const { router, state, native = false, deauthorize = false } = plan
  const { depositToken, depositAmount, flashAmount, borrowToUser } = plan.params
  if (native && !isAddressEqual(depositToken, wmon))
    throw new Error('native deposits must use WMON as depositToken')
  const borrowed = flashAmount + borrowToUser
  const funding = when(
    !native && (state.allowance ?? 0n) < depositAmount,
    approveCall(depositToken, router, depositAmount),
  )
  const open = (data: Hex) => loopCall(router, data, native ? depositAmount : 0n)
  switch (plan.adapter) {
    case 'neverland': {
      const { eMode } = plan.params
      const delegate = (amount: bigint) => approveDelegationCall(plan.variableDebtToken, router, amount)
      return [
        ...when(eMode !== 0 && eMode !== state.eMode, setEModeCall(plan.pool, eMode)),
        ...funding,
        ...when((state.delegation ?? 0n) < borrowed, delegate(borrowed)),
        open(routers.encodeNeverlandOpen(plan.params)),
        ...when(deauthorize && borrowed > 0n, delegate(0n)),
      ]
    }
    case 'morpho':
      return [...funding, ...authorized(plan, open(routers.encodeMorphoOpen(plan.params)), borrowed > 0n)]
    case 'euler':
      return [...funding, ...asOperator(owner, plan, open(routers.encodeEulerOpen(plan.params)))]
  }
}

export function buildCloseCalls(owner: Address, plan: CloseCalls): LoopCall[] {
  const { router, state, deauthorize = false } = plan
  switch (plan.adapter) {
    case 'neverland': {
      const takesAll = plan.params.withdrawAmount === maxUint256
      const needed = takesAll ? maxUint256 : plan.aTokenAllowance
      return [
        ...when((state.allowance ?? 0n) < needed, approveCall(plan.aToken, router, needed)),
        loopCall(router, routers.encodeNeverlandClose(plan.params)),
        ...when(deauthorize || takesAll, approveCall(plan.aToken, router, 0n)),
      ]
    }
    case 'morpho':
      return authorized(plan, loopCall(router, routers.encodeMorphoClose(plan.params)), true)
    case 'euler':
      return asOperator(owner, plan, loopCall(router, routers.encodeEulerClose(plan.params)))
  }
}

export const when = <Item>(condition: boolean, item: Item): Item[] => (condition ? [item] : [])

function authorized(plan: Shared & OnMorpho<unknown>, call: LoopCall, isNeeded: boolean): LoopCall[] {
  const isGranted = wasRead(plan, 'morphoAuthorized')
  const set = (on: boolean) => setAuthorizationCall(plan.morpho, plan.router, on)
  const revokes = plan.deauthorize === true && (isNeeded || isGranted)
  return [...when(isNeeded && !isGranted, set(true)), call, ...when(revokes, set(false))]
}

function asOperator(
  owner: Address,
  plan: Shared & OnEuler<{ subAccount: number }>,
  call: LoopCall,
): LoopCall[] {
  const account = eulerSubAccount(owner, plan.params.subAccount)
  const set = (on: boolean) => setAccountOperatorCall(plan.evc, account, plan.router, on)
  return [
    ...when(!wasRead(plan, 'eulerOperator'), set(true)),
    call,
    ...when(plan.deauthorize === true, set(false)),
  ]
}

function wasRead({ state }: Shared, name: 'morphoAuthorized' | 'eulerOperator'): boolean {
  const flag = state[name]
  if (flag === undefined) throw new Error(`state.${name} must be read from the chain before building calls`)
  return flag
}
