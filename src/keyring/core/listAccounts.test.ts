import { mnemonicToSeedSync } from '@scure/bip39'
import { expect, test } from 'vitest'

import { hdAddresses } from './hdAddresses.ts'
import { type AccountSources, listAccounts } from './listAccounts.ts'
import type { VaultPayload } from './vaultRecord.ts'

const phrase = 'test test test test test test test test test test test junk'

function wallet(...accountIndices: number[]): VaultPayload {
  const seeds = [{ id: 'w1', name: 'Wallet 1', mnemonic: phrase, accountIndices }]
  const importedKeys: VaultPayload['importedKeys'] = [
    {
      id: 'k1',
      name: 'Imported 1',
      kind: 'evm',
      secret: 'ac0974bec39a17e36ba4a6b4d238ff944bacb478cbed5efcae784d7bf4f2ff80',
    },
  ]
  return { version: 1, seeds, importedKeys, createdAt: 0 }
}

function sources(): AccountSources & { opened: number } {
  const all = {
    opened: 0,
    addresses: new Map(),
    derive: hdAddresses,
    seedOf({ mnemonic }: { mnemonic: string }) {
      all.opened++
      return mnemonicToSeedSync(mnemonic)
    },
    quantusAddressOf: (id: string) => (id === 'hd:w1:2' ? 'qz' : ''),
  }
  return all
}

test('an account keeps its id and addresses when an earlier one is removed, and nothing is derived again', () => {
  const from = sources()
  const before = listAccounts(wallet(0, 1, 2), from)
  const after = listAccounts(wallet(0, 2), from)
  expect(from.opened).toBe(1)
  expect(after.map(({ index, id, name }) => ({ index, id, name }))).toEqual([
    { index: 0, id: 'hd:w1:0', name: 'Account 1' },
    { index: 1, id: 'hd:w1:2', name: 'Account 2' },
    { index: 2, id: 'imp:k1', name: 'Imported 1' },
  ])
  expect(after[1]).toEqual({ ...before[2], index: 1, name: 'Account 2' })
  expect(after[1]?.quantusAddress).toBe('qz')
})

test('an imported key has the address of its own chain and no other', () => {
  const account = listAccounts(wallet(0), sources())[1]
  const filled = Object.entries(account ?? {}).filter(
    ([key, value]) => key.endsWith('Address') && value !== '',
  )
  expect(filled).toEqual([['evmAddress', '0xf39Fd6e51aad88F6F4ce6aB8827279cffFb92266']])
  expect(account?.cosmosAddresses).toEqual({})
})
