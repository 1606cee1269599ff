/*
 * Brings a regtest vault into one refusal after another and checks the Chinese sentence that comes
 * out. The steps build on each other: `noPlan` needs a vault without a plan, the second plan is
 * refused because the first is stored, and cancelling is refused once the key has signed.
 */
import { afterEach, expect, test } from 'vitest'

import { humanizeError } from '#app/i18n/humanizeError.ts'
import { useLocaleStore } from '#app/i18n/defineDictionary.ts'
import { coinFor, findLocktime, keyRef, regtestVault } from '#keyring/pq/bitcoin/testing/regtestVault.ts'

import { localizeVaultText } from './localizeVaultText.ts'
import { PqbtcCancelled } from './search/PqbtcCancelled.ts'

// The locale store is shared, so a test that ran later would otherwise still speak Chinese.
afterEach(() => useLocaleStore.setState({ locale: 'en' }))

test("the vault's refusals reach the person in their language", async () => {
  const vault = regtestVault()
  const key = keyRef(0)
  const utxo = coinFor(vault.lock(key).scriptPubKey, 50_000)
  const to = vault.lock(keyRef(1)).address
  const all = { ...key, utxo, to, amount: 'max', feeRate: 2, change: null }
  // Takes the refusal as a value and sends it through `humanizeError` first, the input that
  // `localizeVaultText` is made for.
  const said = async (work: () => Promise<unknown>) => {
    const error = await work().catch((refusal: unknown) => refusal)
    return localizeVaultText(humanizeError(error))
  }

  useLocaleStore.setState({ locale: 'zh' })
  expect(await said(() => vault.plan({ ...all, to: 'me' }))).toMatch(/^这不是 regtest 的地址（.+）。$/)
  expect(await said(() => vault.plan({ ...all, feeRate: 300 }))).toBe(
    '这笔存款不够付网络费。降低费率或换一笔。',
  )
  expect(await said(() => vault.job(key, 1))).toBe('这个金库地址没有准备好的转账。')
  await vault.plan(all)
  expect(await said(() => vault.plan({ ...all, feeRate: 3 }))).toContain('先取消那一笔')
  const { txid } = await vault.sign(key, 1, await findLocktime(vault, key))
  expect(await said(() => vault.cancelPlan(key))).toContain(`已经签过交易 ${txid}`)
  expect(await said(() => Promise.reject(new PqbtcCancelled()))).toBe('搜索已取消。什么都没有签名。')
})
