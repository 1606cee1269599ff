// Honest requests, each changed in one place. Whatever is still signed must do no more than its sheet showed, as judged
// by the chain's balances and by viem's own hashing.

import 'fake-indexeddb/auto'

import {
  type Hex,
  formatUnits,
  hexToString,
  isHex,
  recoverMessageAddress,
  recoverTypedDataAddress,
  stringToHex,
  toHex,
} from 'viem'
import { expect, test, vi } from 'vitest'

import { forgetPaymentsOf } from '#chains/payments.ts'
import { connectedSite } from '#guard/testing/connectedSite.ts'
import { calldata } from '#guard/testing/evmCalls.ts'
import { SPENDER, TOKEN, permit2 } from '#guard/testing/permits.ts'
import { sitesWorld } from '#guard/testing/sitesWorld.ts'
import { shortAddress } from '#lib/format/address.ts'
import { mutations } from '#keyring/worker/testing/mutations.ts'

import { withdrawSiteCalls } from './sitePipeline.ts'

const here = sitesWorld()
// Most mutants are refused, and each refusal is logged.
vi.spyOn(console, 'warn').mockImplementation(() => undefined)
const RUNS = Number(process.env['RUNS'] ?? 40)

/** Approves a request, with the password or without, and gives what the sheet showed if it was signed. */
async function signed(method: string, params: unknown, withPassword = false) {
  await forgetPaymentsOf(here.account.id)
  const site = connectedSite()
  const { entry, confirm, approve } = await site.ask(method, params)
  if (withPassword && entry) confirm({ allowApprovals: true })
  const answer = await approve()
  withdrawSiteCalls(() => true)
  if (answer?.is !== 'result') return undefined
  const lines = entry.meta.lines.map(({ value }) => value)
  return {
    result: answer.result as Hex,
    lines,
    countUsd: entry.site?.decision.countUsd ?? 0,
    spent: site.spent(),
  }
}

test.each([
  [
    'a payment',
    { to: SPENDER, value: toHex(5n * 10n ** 16n), gas: '0x5208', gasPrice: '0xffffffffff', nonce: '0x0' },
  ],
  [
    'a token transfer',
    { to: TOKEN, value: '0x00', input: calldata('transfer(address,uint256)', SPENDER, 150_000_001n) },
  ],
  [
    'an approval',
    { to: TOKEN, value: '0x00', data: calldata('approve(address,uint256)', SPENDER, 150_000_001n) },
  ],
])('no mutant of %s takes more than was counted, nor more than the cap', async (_, honest) => {
  const { ask, read } = await here.world.evm('base')
  const me = here.account.evmAddress
  const dollars = () => read<bigint>('Token', TOKEN, 'balanceOf', [me])
  let count = 0
  for (const mutant of mutations(honest, RUNS)) {
    await Promise.all([here.world.fund('base', me, '0.1'), here.world.fund('base', me, '200', 'USDC')])
    const before = await dollars()
    const shown = await signed('eth_sendTransaction', [mutant])
    if (!shown) continue
    count++
    const sent = await ask<{ to: Hex | null; value: Hex; input: Hex; gasPrice: Hex }>(
      'eth_getTransactionByHash',
      [shown.result],
    )
    const isApproval = sent.to === TOKEN.toLowerCase() && sent.input.startsWith('0x095ea7b3')
    const allowed = isApproval
      ? await read<bigint>('Token', TOKEN, 'allowance', [me, `0x${sent.input.slice(34, 74)}`])
      : 0n
    const takenUsd = Number(sent.value) * 2000e-18 + Number(before - (await dollars()) + allowed) / 1e6
    expect(takenUsd).toBeLessThanOrEqual(shown.countUsd * 1.000001)
    expect(shown.spent).toBe(shown.countUsd)
    expect(shown.countUsd).toBeLessThanOrEqual(200)
    expect(shown.lines.join().toLowerCase()).toContain(sent.to ? shortAddress(sent.to, 10, 6) : '—')
    expect(Number(sent.gasPrice)).toBeLessThan(1e11)
  }
  expect(count).toBeGreaterThan(RUNS / 5)
})

test('a mutant of a permit needs the password, and then signs the spender and amount that it showed', async () => {
  let count = 0
  for (const mutant of mutations(permit2('PermitTransferFrom'), RUNS * 5)) {
    const params = [here.account.evmAddress, JSON.stringify(mutant)]
    expect(await signed('eth_signTypedData_v4', params)).toBeUndefined()
    const shown = await signed('eth_signTypedData_v4', params, true)
    if (!shown) continue
    count++
    const data = JSON.parse(params[1] ?? '') as Parameters<typeof recoverTypedDataAddress>[0]
    expect(await recoverTypedDataAddress({ ...data, signature: shown.result })).toBe(here.account.evmAddress)
    const { spender, permitted } = mutant.message as { spender: string; permitted: { amount: string } }
    const amount = BigInt(permitted.amount)
    expect(shown.lines).toContain(shortAddress(spender, 10, 6))
    expect(
      shown.lines.some((line) => line === `${formatUnits(amount, 6)} USDC` || line.startsWith(`${amount} `)),
    ).toBe(true)
  }
  expect(count).toBeGreaterThan(RUNS / 5)
})

test('a mutant of a message, in either order, signs the text that it showed', async () => {
  let count = 0
  for (const { params } of mutations(
    { params: [stringToHex('Hello, shop'), here.account.evmAddress] },
    RUNS * 5,
  )) {
    const shown = await signed('personal_sign', params)
    if (!shown) continue
    count++
    const text = shown.lines.at(-1) ?? ''
    const message = isHex(text) ? hexToString(text) : text
    expect(await recoverMessageAddress({ message, signature: shown.result })).toBe(here.account.evmAddress)
  }
  expect(count).toBeGreaterThan(RUNS / 5)
})
