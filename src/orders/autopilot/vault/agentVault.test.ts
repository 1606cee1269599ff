import { parseEther } from 'viem'
import { expect, onTestFinished, test, vi } from 'vitest'

import { createSettingsStore, useSettingsStore } from '#app/settings/settings.ts'
import { readPayments } from '#chains/payments.ts'
import { smartAccounts } from '#config/deployment/smartAccounts.ts'
import {
  type AgentOwner,
  agentSessionSigner,
  sessionRotationOf,
} from '#orders/autopilot/session/agentKeys.ts'
import { inMon } from '#orders/autopilot/monad.ts'
import { VAULT_TOKENS } from '#orders/autopilot/session/autopilotFeatures.ts'
import { buildSessionPolicy } from '#orders/autopilot/session/buildSessionPolicy.ts'
import { balanceOf, vaultWorld } from '#orders/autopilot/testing/vaultWorld.ts'
import { encodeGrantSession, encodeRevokeSession } from '#security/smartAccount/core/sessionAbi.ts'

import { armAgentVault } from './armAgentVault.ts'
import { findAgentVault } from './findAgentVault.ts'
import { fundAgentVault } from './fundAgentVault.ts'
import { refillGasTank, returnGasTanks, strandedGasTanks, topUpGasTank } from './gasTank.ts'
import { isVaultIdle } from './isVaultIdle.ts'
import { readAgentVaultStatus } from './readAgentVaultStatus.ts'
import { revokeAgentVault, revokeLegacySession } from './revokeAgentVault.ts'
import { sweepAgentVault } from './sweepAgentVault.ts'
import { executeOnVault } from './vaultSending.ts'
import { changeAgent } from './whenLanded.ts'

const { world, newVault, armedVault } = vaultWorld([])

async function setTank(owner: AgentOwner, mon: string) {
  const [{ address }, engine] = await Promise.all([agentSessionSigner(owner), world().evm('monad')])
  await engine.ask('anvil_setBalance', [address, `0x${parseEther(mon).toString(16)}`])
}

test('a vault that was never armed is funded and swept, to the last token', async () => {
  const { owner, vault, main } = await newVault()
  await expect(sweepAgentVault(owner, null)).rejects.toThrow('The vault is empty.')
  await Promise.all([world().fund('monad', main, '5'), world().fund('monad', main, '20', 'USDC')])
  await fundAgentVault(owner, VAULT_TOKENS.get('USDC') ?? 'native', '12.345678')
  await expect(sweepAgentVault(owner, null)).rejects.toThrow('Fund it with a little MON')
  await fundAgentVault(owner, 'native', '0.54')
  expect(await balanceOf(vault, 'USDC')).toBe(12_345_678n)
  const listed = (await readPayments()).filter(({ payer }) => payer === main)
  expect(listed.map(({ amount, coin }) => [amount, coin.symbol])).toEqual([
    [0.54, 'MON'],
    [12.345678, 'USDC'],
  ])
  await expect(armAgentVault(owner, 30)).rejects.toThrow(/needs about 10\.\d\d MON/)
  await expect(revokeAgentVault(owner)).rejects.toThrow('The vault was never armed.')

  expect(await sweepAgentVault(owner, null)).toHaveLength(2)
  expect(await balanceOf(main, 'USDC')).toBe(20_000_000n)
  expect(await balanceOf(vault)).toBeLessThan(parseEther('0.005'))
})

test('a restored wallet finds the vault that holds money, and only that', async () => {
  const found = () => useSettingsStore.getState().agent.vaultEnabled
  await changeAgent(() => ({ vaultEnabled: false }))
  await findAgentVault((await newVault()).owner)
  expect(found()).toBe(false)
  await findAgentVault((await newVault('0.25')).owner)
  expect(found()).toBe(true)

  await changeAgent(() => ({ vaultEnabled: false }))
  const { owner, vault } = await newVault()
  await world().fund('monad', vault, '50', 'USDC')
  await findAgentVault(owner)
  expect(found()).toBe(true)
})

test('a vault trades by itself while autopilot is on, its session lasts and its key can pay', async () => {
  const { owner } = await armedVault('20')
  expect(await isVaultIdle(owner)).toBe(false)
  await setTank(owner, '0.09')
  expect(await isVaultIdle(owner)).toBe(true)
  await setTank(owner, '0.5')
  vi.setSystemTime(Date.now() + 31 * 86_400_000)
  onTestFinished(() => void vi.useRealTimers())
  expect(await isVaultIdle(owner)).toBe(true)
  vi.useRealTimers()
  expect(await isVaultIdle(owner)).toBe(false)
  const otherTab = createSettingsStore().getState()
  await otherTab.update(({ agent }) => ({ agent: { ...agent, autopilot: false } }))
  expect(await isVaultIdle(owner)).toBe(true)
})

test('a payment into the vault that is not confirmed yet is not made again', async () => {
  const { owner, vault, main } = await newVault()
  await world().fund('monad', main, '5')
  await world().mining('monad', false)
  expect(await fundAgentVault({ ...owner, timeoutMs: 0 }, 'native', '1')).toMatchObject({ is: 'unsure' })
  expect(await fundAgentVault(owner, 'native', '1')).toMatchObject({ is: 'unsent' })
  await world().mine('monad')
  await world().mining('monad', true)
  expect(await balanceOf(vault)).toBe(parseEther('1'))
})

test('a vault whose arming is not confirmed yet is not armed a second time', async () => {
  const { owner } = await newVault('25')
  await world().mining('monad', false)
  expect(await armAgentVault({ ...owner, timeoutMs: 0 }, 7)).toMatchObject({ is: 'unsure' })
  await expect(armAgentVault(owner, 7)).rejects.toThrow('may still go through')
  await world().mine('monad')
  await world().mining('monad', true)
  expect(await readAgentVaultStatus(owner)).toMatchObject({ live: true, tankMon: 0.5 })
  expect(await armAgentVault(owner, 30)).toMatch(/^0x/)
})

test('a revoke returns the gas and moves only this account to a new key', async () => {
  const [one, other] = [await armedVault('20'), await armedVault('20')]
  const before = await readAgentVaultStatus(one.owner)
  expect(before).toMatchObject({ live: true, version: 2, tankMon: 0.5, refill: { action: 'none' } })

  expect(await revokeAgentVault(one.owner)).toMatchObject({
    sweepTx: expect.stringMatching(/^0x/) as unknown,
  })
  expect(useSettingsStore.getState().agent.autopilot).toBe(false)
  expect(await balanceOf(one.vault)).toBeGreaterThan(before.vaultWei + parseEther('0.4'))
  expect(await strandedGasTanks(one.owner)).toEqual([])
  expect(await readAgentVaultStatus(other.owner)).toMatchObject({ live: true, tankMon: 0.5 })

  await armAgentVault(one.owner, 7)
  const after = await readAgentVaultStatus(one.owner)
  expect(after.live).toBe(true)
  expect(after.signer).not.toBe(before.signer)
})

test('a vault that another tab has revoked is armed with the next key', async () => {
  const { owner, main } = await armedVault('20')
  const { signer } = await readAgentVaultStatus(owner)
  const sessionRotation = { [main.toLowerCase()]: 1 }
  const otherTab = createSettingsStore().getState()
  await otherTab.update(({ agent }) => ({ agent: { ...agent, sessionRotation, autopilot: false } }))
  await armAgentVault(owner, 7)
  const after = await readAgentVaultStatus(owner)
  expect(after.live).toBe(true)
  expect(after.signer).not.toBe(signer)
})

test('an armed vault keeps the 10 MON that Monad asks for, and gives them back once it is revoked', async () => {
  const { owner, vault, main } = await armedVault('20')
  expect(await sweepAgentVault(owner, null)).toHaveLength(1)
  // Less the fee.
  expect(inMon(await balanceOf(vault))).toBeCloseTo(10, 1)
  await expect(sweepAgentVault(owner, null)).rejects.toThrow('keep 10 MON')
  expect(await revokeAgentVault(owner)).toHaveProperty('revokeTx')
  expect(await sweepAgentVault(owner, null)).toHaveLength(3)
  expect(await balanceOf(vault)).toBeLessThan(parseEther('0.005'))
  expect(inMon(await balanceOf(main))).toBeGreaterThan(19.5)

  await world().fund('monad', vault, '20')
  await armAgentVault(owner, 7)
  expect(await readAgentVaultStatus(owner)).toMatchObject({ live: true })
})

test('gas that a revoke could not return is offered again', async () => {
  const { owner } = await armedVault('20')
  const refusing = Object.create(owner.keyring, {
    agentSessionSignTransaction: { value: () => Promise.reject(new Error('Wallet is locked')) },
  }) as typeof owner.keyring
  expect(await revokeAgentVault({ ...owner, keyring: refusing })).toMatchObject({ sweepTx: null })
  expect(await strandedGasTanks(owner)).toEqual([{ rotation: 0, wei: parseEther('0.5') }])
  await returnGasTanks(owner, [0])
  expect(await strandedGasTanks(owner)).toEqual([])
})

test('the gas of a key whose revoke was cut off by a reload is offered, too', async () => {
  const { owner, vault } = await armedVault('20')
  expect(await strandedGasTanks(owner)).toEqual([])
  const { address } = await agentSessionSigner(owner)
  await executeOnVault(owner, [{ to: vault, value: 0n, data: encodeRevokeSession(address) }])
  expect(await strandedGasTanks(owner)).toEqual([{ rotation: 0, wei: parseEther('0.5') }])
})

test('one node that knows nothing of an armed vault doesn’t make it look off', async () => {
  const { owner } = await armedVault('20')
  onTestFinished(world().fault('rpc/monad', { on: 'eth_getCode', result: '0x', times: Infinity }))
  expect(await readAgentVaultStatus(owner)).toMatchObject({ live: true })
  expect(await strandedGasTanks(owner)).toEqual([])
})

test("a revoke also ends the session of another device's key", async () => {
  const { owner, main } = await armedVault('20')
  const rotate = (to: number) => changeAgent(() => ({ sessionRotation: { [main.toLowerCase()]: to } }))
  await rotate(4)
  await revokeAgentVault(owner)
  expect(sessionRotationOf(owner.account)).toBe(5)
  await rotate(0)
  expect(await readAgentVaultStatus(owner)).toMatchObject({ live: false, session: null })
})

test('the key refills its tank from the vault while it can pay for that, and is topped up when not', async () => {
  const { owner, main } = await armedVault('20')
  const { address } = await agentSessionSigner(owner)
  await setTank(owner, '0.2')
  expect(await refillGasTank(owner)).toMatchObject({ action: 'refill' })
  expect(await balanceOf(address)).toBeGreaterThan(parseEther('0.6'))

  await setTank(owner, '0.09')
  expect(await refillGasTank(owner)).toMatchObject({ action: 'stranded' })
  await world().fund('monad', main, '1')
  await topUpGasTank(owner, 0.5)
  expect(await balanceOf(address)).toBe(parseEther('0.59'))
})

test('a session on the main account is found and revoked', async () => {
  const { owner, vault, main } = await newVault()
  await world().fund('monad', main, '5')
  const { address } = await agentSessionSigner(owner)
  const policy = buildSessionPolicy({ mainAddress: main, vault, sessionSigner: address, days: 1 })
  const engine = await world().evm('monad')
  // As an older version left it: the key ring signs no such call any more.
  await engine.ask('anvil_setCode', [main, `0xef0100${smartAccounts.passkeyAccountV2.slice(2)}`])
  await engine.ask('anvil_impersonateAccount', [main])
  const grant = { from: main, to: main, data: encodeGrantSession(address, policy) }
  await engine.ask('eth_sendTransaction', [grant])
  expect((await readAgentVaultStatus(owner)).legacyOnMain).toBe(true)
  await revokeLegacySession(owner)
  expect((await readAgentVaultStatus(owner)).legacyOnMain).toBe(false)
})
