import 'fake-indexeddb/auto'

import { act, renderHook } from '@testing-library/react'
import { afterEach, expect, test, vi } from 'vitest'

import { appKeys } from '#config/storageKeys/app.ts'
import { fakeKeyring } from '#keyring/testing/fakeKeyring.ts'
import { openVault } from '#keyring/core/vault.ts'
import { VAULT_AUTH_MESSAGE, type VaultBlob } from '#keyring/core/vaultRecord.ts'
import { memoryStore } from '#keyring/worker/testing/memoryStore.ts'

import { useBackupFile } from './useBackupFile.ts'

const STRONG = 'orbit lemon quiet harbor velvet drum'

afterEach(() => vi.unstubAllGlobals())

/** A wallet under a password, the dialog over it, and the files that the person saved. */
async function openDialog(password: string, { saves = true } = {}) {
  const store = memoryStore()
  const ring = await fakeKeyring({ status: 'uninitialized', store })
  await ring.startCreate()
  await ring.finishCreate(password)
  const files: VaultBlob[] = []
  vi.stubGlobal('showSaveFilePicker', async () => {
    if (!saves) throw new DOMException('', 'AbortError')
    const write = async (text: string) => void files.push(JSON.parse(text) as VaultBlob)
    return { createWritable: async () => ({ write, close: async () => undefined }) }
  })
  const onDone = vi.fn<() => void>()
  const { result } = renderHook(() => useBackupFile({ startOpen: true, onDone }, ring))
  return { dialog: result, files, onDone, stored: () => store.get(appKeys.vault) }
}

test('under a strong password the vault leaves the device as it is stored', async () => {
  const { dialog, files, onDone, stored } = await openDialog(STRONG)
  await act(() => dialog.current.confirm('wrong'))
  expect(dialog.current.error).toBe('That password did not open the wallet.')
  await act(() => dialog.current.confirm(STRONG))
  expect(files).toEqual([await stored()])
  expect(dialog.current).toMatchObject({ step: { at: 'closed', saved: true }, error: undefined })
  expect(onDone).toHaveBeenCalledOnce()
})

test('a password that can be guessed opens no file', async () => {
  const { dialog, files } = await openDialog('password1234')
  await act(() => dialog.current.confirm('password1234'))
  expect(dialog.current.step).toMatchObject({ at: 'file', why: 'weak' })
  expect(files).toEqual([])
  await act(() => dialog.current.saveUnder(STRONG))
  const [file] = files
  if (!file) throw new Error('No file was written.')
  await expect(openVault('password1234', file)).rejects.toThrow(VAULT_AUTH_MESSAGE)
  expect((await openVault(STRONG, file)).seeds).toHaveLength(1)
})

test('when the person closes the dialog of the browser, nothing is called saved', async () => {
  const { dialog, onDone } = await openDialog(STRONG, { saves: false })
  await act(() => dialog.current.confirm(STRONG))
  expect(dialog.current.step).toEqual({ at: 'wallet' })
  expect(dialog.current.error).toContain('was not saved')
  expect(onDone).not.toHaveBeenCalled()
})
