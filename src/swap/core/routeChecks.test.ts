import { encodeFunctionData, erc20Abi, parseEther, toFunctionSelector } from 'viem'
import { describe, expect, test } from 'vitest'

import { V4_CONTRACTS } from '#config/deployment/liquidity.ts'
import type { FeeTransfer } from '#core/chains/feeTransfer.ts'
import type { Hex } from '#lib/encoding/hex.ts'
import { OWNER, ROUTER, STRANGER } from '#swap/testing/trades.ts'

import { CANDOR_REBATE_ROUTER } from './candorRouter.ts'
import { checkEvmExecution, spenderGetterFor } from './checkEvmExecution.ts'
import { nativeSpendCap } from './nativeSpendCap.ts'
import type { EvmExecution } from './route.ts'

const INPUT = '0xaAaAaAaaAaAaAaaAaAAAAAAAAaaaAaAaAaaAaaAa'
const HELD = '0xbbbbbbbbbbbbbbbbbbbbbbbbbbbbbbbbbbbbbbbb'
const PERMIT2 = '0x000000000022D473030F116dDEE9F6B43aC78BA3'
const context = { inputToken: INPUT.toLowerCase(), inputAmountRaw: 1000n, owner: OWNER.evmAddress }

const route = (to: string, data = '0x12345678', spender?: string): EvmExecution => ({
  kind: 'evm',
  tx: { to: to as Hex, data: data as Hex, value: 0n, chainId: 1 },
  ...(spender && { approval: { token: INPUT, spender, amount: 1000n } }),
})
const transfer = (amount: bigint) =>
  encodeFunctionData({ abi: erc20Abi, functionName: 'transfer', args: [STRANGER, amount] })

describe('targets and spenders', () => {
  test.each([
    ['lifi:across', ROUTER, ROUTER],
    ['lifi:across', ROUTER, PERMIT2],
    ['candor:rebate', CANDOR_REBATE_ROUTER, CANDOR_REBATE_ROUTER],
    ['openocean', ROUTER, ROUTER],
    ['aPriori · mint direct', '0x0c65A0BC65a5D819235B71F554D210D3F80E0852', undefined],
  ])('%s may call %s and approve %s', (provider, to, spender) => {
    expect(checkEvmExecution(provider, route(to, undefined, spender), context)).toBeUndefined()
  })

  test.each([
    [
      'monorail',
      ROUTER,
      STRANGER,
      'Refusing to sign: the route calls 0x11111111…1111, which is not the monorail contract.',
    ],
    [
      'lifi:across',
      ROUTER,
      STRANGER,
      'Refusing to approve 0x22222222…2222: it is not a spender lifi uses, nor the contract this swap calls.',
    ],
    ['openocean', ROUTER, PERMIT2, 'not a spender openocean uses'],
    ['newcomer', ROUTER, ROUTER, 'which is not the newcomer contract'],
    ['constructor', ROUTER, ROUTER, 'which is not the constructor contract'],
    ['candor', CANDOR_REBATE_ROUTER, ROUTER, 'not a spender candor uses'],
    ['relay', OWNER.evmAddress, undefined, 'calls your own account'],
  ])('%s may not call %s and approve %s', (provider, to, spender, refusal) => {
    expect(checkEvmExecution(provider, route(to, undefined, spender), context)).toContain(refusal)
  })

  test('only Symbiosis may have its router vouch for a spender', () => {
    const execution = route(ROUTER, undefined, STRANGER)
    const vouched = { routerDeclaredSpender: STRANGER }
    expect(spenderGetterFor('symbiosis', execution)).toBe('metaRouterGateway')
    expect(spenderGetterFor('symbiosis', route(ROUTER, undefined, ROUTER))).toBeUndefined()
    expect(checkEvmExecution('symbiosis', execution, vouched)).toBeUndefined()
    expect(checkEvmExecution('symbiosis', execution)).toContain('Refusing to approve')
    expect(checkEvmExecution('relay', execution, vouched)).toContain('Refusing to approve')
  })
})

describe('a route whose own call is a token function', () => {
  test.each([
    'approve(address,uint256)',
    'approve(address,address,uint160,uint48)',
    'increaseAllowance(address,uint256)',
    'transferFrom(address,address,uint256)',
    'safeTransferFrom(address,address,uint256)',
    'safeTransferFrom(address,address,uint256,bytes)',
    'safeTransferFrom(address,address,uint256,uint256,bytes)',
    'permit(address,address,uint256,uint256,uint8,bytes32,bytes32)',
    'setApprovalForAll(address,bool)',
    'redeem(uint256,address,address)',
    'withdraw(uint256,address,address)',
    'withdraw(address,uint256,address)',
    'setAuthorization(address,bool)',
    'batch((address,address,uint256,bytes)[])',
  ])('%s is refused, also on the input token and in capitals', (signature) => {
    const data = `0x${toFunctionSelector(signature).slice(2).toUpperCase()}${'0'.repeat(128)}`
    for (const token of [HELD, INPUT]) {
      expect(checkEvmExecution('relay', route(token, data), context)).toContain(
        `token ${signature.split('(')[0]} call`,
      )
    }
  })

  test('several calls in one to the contract that holds liquidity positions are refused', () => {
    const several = `0xac9650d8${'0'.repeat(128)}`
    expect(checkEvmExecution('relay', route(V4_CONTRACTS.positionManager, several), context)).toContain(
      'token position call',
    )
    expect(checkEvmExecution('relay', route(ROUTER, several), context)).toBeUndefined()
  })

  test('a transfer passes only for the input, up to its amount', () => {
    const check = (execution: EvmExecution) => checkEvmExecution('relay', execution, context)
    const feeTransfer = { side: 'input', amount: 4n } as FeeTransfer
    expect(check(route(INPUT, transfer(1000n)))).toBeUndefined()
    expect(check(route(INPUT, `${transfer(1000n)}abcdef`))).toBeUndefined()
    expect(check(route(INPUT, transfer(1001n)))).toContain('transfers more')
    expect(check(route(INPUT, transfer(1000n).slice(0, -2)))).toContain('transfers more')
    expect(check({ ...route(INPUT, transfer(997n)), feeTransfer })).toContain('transfers more')
    expect(check(route(HELD, transfer(1n)))).toContain('different token')
    expect(checkEvmExecution('relay', route(INPUT, transfer(1n)))).toContain('different token')
  })
})

describe('the native spend', () => {
  const cap = (chainId: string, inputToken: string, fee?: string) =>
    nativeSpendCap({
      chainId,
      inputToken,
      inputAmountRaw: parseEther('1'),
      declaredFeeRaw: fee ? parseEther(fee) : undefined,
    })

  test.each([
    ['ethereum', 'native', '0.006', '1.006'],
    ['ethereum', INPUT, '0.005', '0.005'],
    ['monad', 'native', '300', '301'],
    ['custom-7', INPUT, undefined, '0'],
  ])('on %s, %s with a fee of %s may carry %s', (chainId, token, fee, most) => {
    expect(cap(chainId, token, fee)).toMatchObject({ ok: true, maxValue: parseEther(most) })
  })

  test.each([
    ['ethereum', INPUT, '0.006', 'asks for a 0.006 ETH bridge fee, above the 0.005 ETH this wallet allows'],
    ['ethereum', 'native', '0.011', 'above the 0.01 ETH'],
    ['custom-7', INPUT, '0.000001', 'above the 0 '],
    ['base', 'native', '-1', 'negative bridge fee'],
  ])('on %s, %s with a fee of %s is refused', (chainId, token, fee, reason) => {
    expect(cap(chainId, token, fee)).toEqual({ ok: false, reason: expect.stringContaining(reason) })
  })
})
