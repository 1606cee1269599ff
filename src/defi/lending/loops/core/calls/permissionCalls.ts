import { type Address, encodeFunctionData, type Hex, parseAbi } from 'viem'

export interface LoopCall {
  readonly to: Address
  readonly value: bigint
  readonly data: Hex
}

const abi = parseAbi([
  'function approve(address spender, uint256 amount) returns (bool)',
  'function approveDelegation(address delegatee, uint256 amount)',
  'function setUserEMode(uint8 categoryId)',
  'function setAuthorization(address authorized, bool newIsAuthorized)',
  'function setAccountOperator(address account, address operator, bool authorized) payable',
])

export const loopCall = (to: Address, data: Hex, value = 0n): LoopCall => ({ to, value, data })

export const approveCall = (token: Address, router: Address, amount: bigint): LoopCall =>
  loopCall(token, encodeFunctionData({ abi, functionName: 'approve', args: [router, amount] }))

export const approveDelegationCall = (debtToken: Address, router: Address, amount: bigint): LoopCall =>
  loopCall(debtToken, encodeFunctionData({ abi, functionName: 'approveDelegation', args: [router, amount] }))

export const setEModeCall = (pool: Address, category: number): LoopCall =>
  loopCall(pool, encodeFunctionData({ abi, functionName: 'setUserEMode', args: [category] }))

export const setAuthorizationCall = (morpho: Address, router: Address, on: boolean): LoopCall =>
  loopCall(morpho, encodeFunctionData({ abi, functionName: 'setAuthorization', args: [router, on] }))

export const setAccountOperatorCall = (
  evc: Address,
  account: Address,
  router: Address,
  on: boolean,
): LoopCall =>
  loopCall(evc, encodeFunctionData({ abi, functionName: 'setAccountOperator', args: [account, router, on] }))
