import { afterEach, expect, test, vi } from 'vitest'

import type { VaultBlob } from '#keyring/core/vaultRecord.ts'

import { readBackupFile, saveJsonBackupFile } from './backupFile.ts'

const vault: VaultBlob = {
  v: 1,
  kdf: { algo: 'argon2id', mMiB: 64, t: 3, p: 1, salt: 'AAECAwQFBgcICQoLDA0ODw==' },
  nonce: 'AAAA',
  ct: 'BBBB',
}

afterEach(() => {
  vi.unstubAllGlobals()
  vi.useRealTimers()
})

test('what was saved is read back, and nothing but the vault is in it', async () => {
  vi.useFakeTimers({ now: Date.parse('2026-03-05T23:30:00-05:00') })
  let saved = ''
  let name = ''
  vi.stubGlobal('showSaveFilePicker', async (options: { suggestedName: string }) => {
    name = options.suggestedName
    const write = async (text: string) => void (saved = text)
    return { createWritable: async () => ({ write, close: async () => {} }) }
  })
  expect(await saveJsonBackupFile(vault)).toBe('saved')
  expect(name).toBe('zelvar-backup-2026-03-06.json')
  expect(saved).toBe(JSON.stringify(vault))
  expect(await readBackupFile(new Blob([saved]))).toEqual(vault)
})

test.each([
  ['a photo', new Uint8Array([0xff, 0xd8, 0xff])],
  ['another program’s record', '{"v":2,"nonce":"AAAA","ct":"BBBB"}'],
  ['a file far too large for a vault', JSON.stringify({ ...vault, ct: 'A'.repeat(5_000_000) })],
  [
    'a vault that asks for more than a device has',
    JSON.stringify({ ...vault, kdf: { ...vault.kdf, t: 65 } }),
  ],
])('%s is refused in words', async (_what, content) => {
  await expect(readBackupFile(new Blob([content]))).rejects.toThrow('isn’t a ZELVAR backup')
})
