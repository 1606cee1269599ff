import 'fake-indexeddb/auto'

import { parseEther, parseGwei, toHex } from 'viem'
import { getBalance } from 'viem/actions'
import { afterAll, expect, test, vi } from 'vitest'

import { useSettingsStore } from '#app/settings/settings.ts'
import { currentMaxFee, monadClient } from '#chains/mail/monadChain.ts'
import { readPayments } from '#chains/payments.ts'
import { PERSONA_GAS_CAP, SOCIAL_MAX_FEE_PER_GAS } from '#core/social/limits.ts'
import type { Hex } from '#lib/encoding/hex.ts'
import { orThrow } from '#lib/outcome.ts'
import { socialWorld } from '#social/testing/socialWorld.ts'

import { guardedFees } from './guardedFees.ts'
import { fundPersona, withdrawPersona } from './movePersonaMoney.ts'
import { personaAddress, personaBalance } from './personaAddress.ts'
import { sendAsPersona } from './sendAsPersona.ts'

const { world, keyring, newPersona, wallet } = await socialWorld()
// A withdrawal waits for a few blocks.
const mining = setInterval(() => void world.mine('monad'), 50)
afterAll(() => {
  clearInterval(mining)
  world.close()
})

test('a persona is funded from the wallet, and gives back all but the fee', async () => {
  const [payer, persona] = [await wallet('5'), await newPersona('0')]
  expect(await personaAddress(persona)).toBe(persona.address)
  expect(await withdrawPersona(persona, payer.address)).toMatchObject({
    is: 'unsent',
    error: { message: 'This persona has nothing to withdraw after gas.' },
  })
  const [account] = (await keyring.state()).accounts
  if (!account) throw new Error('No account')
  orThrow(await fundPersona({ account, keyring }, persona.address, parseEther('1')))
  expect(await personaBalance(persona.address)).toBe(parseEther('1'))
  // Else it would be offered as somebody to pay, and a persona can't move the dollars that it gets.
  expect(await readPayments()).toMatchObject([{ to: persona.address, use: 'topUp' }])

  const before = await getBalance(monadClient(), { address: payer.address })
  orThrow(await withdrawPersona(persona, payer.address))
  const returned = (await getBalance(monadClient(), { address: payer.address })) - before
  expect(returned).toBeGreaterThan(parseEther('0.98'))
  expect(await personaBalance(persona.address)).toBeLessThan(parseEther('0.02'))
  expect(await withdrawPersona(payer, persona.address)).toMatchObject({
    error: { message: 'That is your wallet. Send from the wallet instead.' },
  })
})

const RETRACT: Hex = `0x${'00'.repeat(36)}`

test.each([
  ['value', { call: { to: `0x${'12'.repeat(20)}` as Hex, data: RETRACT, gas: 90_000n, value: 1n } }],
  ['another contract', { call: { to: `0x${'12'.repeat(20)}` as Hex, data: RETRACT, gas: 90_000n } }],
  ['too much gas', { call: { to: `0x${'12'.repeat(20)}` as Hex, gas: PERSONA_GAS_CAP + 1n } }],
  [
    'too high a fee',
    {
      call: { to: `0x${'12'.repeat(20)}` as Hex, gas: 90_000n },
      fees: { maxFeePerGas: SOCIAL_MAX_FEE_PER_GAS + 1n, maxPriorityFeePerGas: 0n },
    },
  ],
])('the key ring refuses %s, and nothing is sent', async (_, request) => {
  const persona = await newPersona()
  const balance = await personaBalance(persona.address)
  const outcome = await sendAsPersona(persona, {
    ...request,
    sign: (transaction) => keyring.socialSignTx(persona.accountId, persona.persona, transaction),
  })
  expect(outcome).toMatchObject({ is: 'unsent', error: { name: 'UserError' } })
  expect(await personaBalance(persona.address)).toBe(balance)
})

test('fees are kept within what a persona signs, and no single node names them', async () => {
  const { maxFeePerGas, maxPriorityFeePerGas } = await guardedFees()
  expect(maxFeePerGas).toBeGreaterThanOrEqual(maxPriorityFeePerGas)

  useSettingsStore.setState({ rpcOverrides: {} })
  vi.stubGlobal('fetch', world.fetch)
  const result = toHex(parseGwei('700'))
  const mend = world.fault('monad-1', { on: 'eth_maxPriorityFeePerGas', result, times: Infinity })
  expect(await guardedFees()).toEqual({ maxFeePerGas, maxPriorityFeePerGas })
  expect(await currentMaxFee()).toBe(maxFeePerGas)
  mend()
  vi.unstubAllGlobals()
})
