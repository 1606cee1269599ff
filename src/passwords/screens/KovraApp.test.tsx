import { act, fireEvent, render, screen, waitFor, within } from '@testing-library/react'
import type { ReactNode } from 'react'
import { assert, beforeEach, expect, onTestFinished, test, vi } from 'vitest'

import { currentToasts } from '#app/ui/toast.ts'
import { closeTopSurface } from '#app/ui/useModalLock.ts'
import type { Fetch } from '#lib/http/serviceFetch.ts'
import type { BucketClient } from '#passwords/core/BucketClient.ts'
import type { Entry } from '#passwords/core/records/entry.ts'
import { cardBucket } from '#passwords/core/keys/buckets.ts'
import { memoryChain } from '#passwords/core/testing/memoryChain.ts'
import { offer } from '#passwords/core/testing/sharedFolder.ts'
import { keysOf } from '#passwords/core/testing/testVault.ts'
import { PasskeyUnavailableError } from '#passwords/session/errors.ts'
import type { KovraPlatform } from '#passwords/session/KovraPlatform.ts'
import { type TestController, testController } from '#passwords/testing/testController.ts'
import { PIN, type TestHost, testPlatform } from '#passwords/testing/testPlatform.ts'

import { KovraApp } from './KovraApp.tsx'
import { shortId } from './parts/names.ts'

const button = (name: string | RegExp) =>
  waitFor(() => {
    const sheet = screen.queryAllByRole('dialog').at(-1)
    return within(sheet ?? document.body).getByRole<HTMLButtonElement>('button', { name })
  })
const press = async (name: string | RegExp) => {
  await waitFor(async () => expect((await button(name)).matches(':disabled, [aria-disabled]')).toBe(false))
  fireEvent.click(await button(name))
}
const field = (label: string | RegExp) => screen.findByLabelText<HTMLInputElement>(label)
const type = async (label: string | RegExp, value: string) =>
  fireEvent.change(await field(label), { target: { value } })
const onClose = vi.fn<() => void>()
beforeEach(() => void onClose.mockClear())
const bar = (close: () => void, actions?: ReactNode) => (
  <>
    {actions}
    <button onClick={close}>Close</button>
  </>
)
const show = (platform: KovraPlatform, chain: BucketClient, fetchFn?: Fetch) => {
  const options = { chain, syncEveryMs: 0, ...(fetchFn && { fetchFn }) }
  render(<KovraApp platform={platform} options={options} bar={bar} onClose={onClose} />)
}

type RecoveryParts = Awaited<ReturnType<TestController['setUp']>>

/** The screens, open on a vault that `prepare` has filled. */
async function openVault(
  chain: BucketClient,
  host?: TestHost,
  prepare?: (device: TestController & { parts: RecoveryParts }) => Promise<unknown>,
) {
  const device = await testController({ chain }, host)
  const parts = await device.setUp()
  await prepare?.({ ...device, parts })
  device.controller.stop()
  show(device.platform, chain)
  await press('Unlock')
  await button(/^Synced/)
  return device
}

/** From `hold` on, its posts wait for `letGo`. */
function slowChain() {
  const chain = memoryChain()
  const held: (() => void)[] = []
  let isSlow = false
  const post: BucketClient['post'] = async (items) => {
    if (isSlow) await new Promise<void>((land) => held.push(land))
    return chain.post(items)
  }
  return {
    chain: { ...chain, post },
    held,
    hold: () => void (isSlow = true),
    letGo: () => {
      isSlow = false
      held.forEach((land) => land())
    },
  }
}

/** The screens, open on a vault with one item, and another device of the same vault. */
async function openWithLaptop(chain: BucketClient, entry: Partial<Entry>) {
  const laptop = await testController({ chain })
  let [folder, id] = ['', '']
  const { lockHost } = await openVault(chain, {}, async ({ controller, state, parts }) => {
    id = await controller.saveEntry(null, entry)
    folder = state().folders[0]?.id ?? ''
    await laptop.controller.recover({ ...parts, unlock: 'device' })
    await laptop.controller.sync()
  })
  return { lockHost, laptop, folder, id }
}

test('a lock takes a setup off the screen, and a wrong word finishes none', async () => {
  const { platform, lockHost } = testPlatform({ needsPin: true })
  show(platform, memoryChain())
  const makeKeys = async (again: string) => {
    await type('PIN for this device', PIN)
    await type('Type the PIN again', again)
    await press('Make my keys')
  }
  await press('Create a vault')
  await makeKeys('other')
  await screen.findByText("The two PINs don't match.")
  await makeKeys(PIN)
  await screen.findByText('Step 1 of 3')
  act(lockHost)
  screen.getByText('Setup stopped when Kovra locked')
  expect(document.body.innerHTML).not.toMatch(new RegExp(`[A-Z2-7]{4}.?[A-Z2-7]{4}|${PIN}`))

  await makeKeys(PIN)
  fireEvent.click(await field('I printed it or kept it another way'))
  for (const leave of [() => press('Close'), async () => act(closeTopSurface)]) {
    await leave()
    await screen.findByText('Your vault isn’t made yet')
    await press('Go on')
  }
  expect(onClose).not.toHaveBeenCalled()
  await press('Next')
  await press('I wrote them down')
  await type(/^Type word #/, 'notaword')
  await press('Confirm and finish')
  await screen.findByText(/^That's not word #/)
})

test('whoever comes back after a lock or a reload has ended their setup reads that its kit opens nothing', async () => {
  const device = await testController({ chain: memoryChain() })
  await device.prepare()
  device.controller.stop()
  show(device.platform, memoryChain())
  expect(await screen.findByText(/A kit file from then opens nothing/)).toBeDefined()
})

test('a wrong PIN empties its field, and a lost device key leads to a recovery that a lock clears', async () => {
  const chain = memoryChain()
  const device = await testController({ chain }, { needsPin: true })
  const { kitText, phrase = '' } = await device.setUp({ unlock: 'device', pin: PIN })
  device.controller.stop()
  show(device.platform, chain)
  await type('PIN', 'wrong one')
  await press('Unlock')
  await screen.findByText("That PIN isn't right.")
  expect((await field('PIN')).value).toBe('')

  await device.platform.deviceKey.clear()
  await type('PIN', PIN)
  await press('Unlock')
  await press('Recover now')
  screen.getByText('This replaces the vault saved on this device')
  const typed = {
    'Recovery Kit': kitText,
    'Recovery phrase (24 words)': phrase,
    'PIN for this device': PIN,
    'Type the PIN again': PIN,
  }
  for (const [label, text] of Object.entries(typed)) await type(label, text)
  act(device.lockHost)
  for (const [label, text] of Object.entries(typed)) {
    expect((await field(label)).value).toBe('')
    await type(label, text)
  }
  await press('Recover')
  await press('Lock')
  await screen.findByText('Kovra is locked')
})

test('a passkey that cannot serve falls back to the device key', async () => {
  const refuse = () => Promise.reject(new PasskeyUnavailableError('This provider has no PRF.'))
  const passkeys = { supported: async () => true, create: refuse, evaluate: refuse }
  show(testPlatform({ overrides: { passkeys } }).platform, memoryChain())
  await press('Create a vault')
  await press('Make my keys')
  await screen.findByText('This provider has no PRF. Choose the device key below to continue.')
  await press('Make my keys')
  const heading = await screen.findByText('Save your Recovery Kit')
  await waitFor(() => expect(document.activeElement).toBe(heading))
})

test('captured logins open one after another, also from another tab and after a lock', async () => {
  const { capture, lockHost } = await openVault(memoryChain(), { hasAndroid: true })
  await press('Settings')
  await screen.findByText('Kovra is your autofill service')
  const login = {
    password: 'p',
    origin: 'https://a.example',
    url: null,
    androidPackage: null,
    androidCert: null,
  }
  act(() => ['first', 'second'].forEach((username) => capture({ ...login, username })))
  await screen.findByDisplayValue('first')
  act(closeTopSurface)
  await press('Keep editing')
  await screen.findByDisplayValue('first')
  await press('Cancel')
  await press('Discard')
  await screen.findByDisplayValue('second')
  act(lockHost)
  await press('Unlock')
  await screen.findByDisplayValue('second')
  await press('Save')
  await button(/second/)
  expect(screen.queryByText('first')).toBeNull()
})

test('a captured login starts in a private folder, though the list shows a shared one', async () => {
  const chain = memoryChain()
  const friend = await testController({ chain })
  await friend.setUp()
  const { capture } = await openVault(chain, { hasAndroid: true }, async ({ controller }) => {
    const { id } = await controller.createFolder('Family')
    await controller.shareFolder(id, friend.controller.myCard().card, 'read')
  })
  fireEvent.change(await screen.findByDisplayValue('All folders'), { target: { value: '1' } })
  await screen.findByDisplayValue('Family (shared)')
  const from = { origin: 'https://a.example', url: null, androidPackage: null, androidCert: null }
  act(() => capture({ ...from, username: 'me', password: 'p' }))
  await press('Save')
  expect(await screen.findByText('Login · Personal')).toBeDefined()
})

test('Save after a lost answer writes the same item, and an import carries on where it stopped', async () => {
  const real = memoryChain()
  let losesAnswer = false
  let postsLeft = Infinity
  const post: BucketClient['post'] = async (items) => {
    if (postsLeft-- <= 0) throw new Error('no room')
    const posted = await real.post(items)
    if (losesAnswer) throw new Error('no answer')
    return posted
  }
  await openVault({ ...real, post })
  await press('New')
  await type('Name', 'Bank')
  await press('Generator')
  await press('Items')
  losesAnswer = true
  await press('Save')
  await screen.findByText('No answer.')
  losesAnswer = false
  await press('Save')
  await button('Edit')

  await press('Import')
  const csv = new File(['name,url,username,password\nA,,a,1\nB,,b,2\nC,,c,3'], 'export.csv')
  fireEvent.change(await field('CSV export'), { target: { files: [csv] } })
  postsLeft = 2 // the folder, and one item
  await press('Import 3 items')
  await screen.findByText('Saved 1 of 3 items')
  postsLeft = Infinity
  await press('Import 2 items')
  await waitFor(() => expect(screen.queryByText(/^Found/)).toBeNull())
  await press(/^Synced/)
  await button(/^Synced/)
  await press('Items')
  expect([...document.querySelectorAll('button .z-name')].map((name) => name.textContent)).toEqual([
    'A',
    'B',
    'Bank',
    'C',
  ])
})

test('whoever looks at another tab when an import fails hears of it there, and again after a lock', async () => {
  const real = memoryChain()
  let fail = () => {}
  const failure = new Promise<never>((_, reject) => (fail = () => reject(new Error('no room'))))
  let postsLeft = Infinity
  const post: BucketClient['post'] = (items) => (postsLeft-- > 0 ? real.post(items) : failure)
  const { lockHost } = await openVault({ ...real, post })
  await press('Import')
  const csv = new File(['name,url,username,password\nA,,a,1\nB,,b,2'], 'export.csv')
  fireEvent.change(await field('CSV export'), { target: { files: [csv] } })
  postsLeft = 2 // the folder, and one item
  await press('Import 2 items')
  await screen.findByText('1 of 2')
  await press('Items')
  act(fail)
  await screen.findByText(/^1 of 2 items are saved/)
  act(lockHost)
  await press('Unlock')
  await screen.findByText(/^1 of 2 items are saved/)
  await press('Not now')
  act(lockHost)
  await press('Unlock')
  await button(/^Synced/)
  expect(screen.queryByText(/items are saved/)).toBeNull()
})

test('a vault that was recovered on a bad network isn’t called empty', async () => {
  const real = memoryChain()
  let isDown = true
  const blockCounts: typeof real.blockCounts = async (buckets) => {
    if (isDown) throw new Error('Failed to fetch')
    return real.blockCounts(buckets)
  }
  const { controller, setUp } = await testController({ chain: real })
  const { kitText, phrase = '' } = await setUp()
  await controller.saveEntry(null, { title: 'Bank' })
  show(testPlatform().platform, { ...real, blockCounts })
  await press('Recover with my Recovery Kit')
  await type('Recovery Kit', kitText)
  await type('Recovery phrase (24 words)', phrase)
  await press('Recover')
  await screen.findByText("Your vault couldn't be read yet.")
  isDown = false
  await press('Try again')
  await button(/^Bank/)
  expect(screen.queryByText(/couldn't be read/)).toBeNull()
})

test('logins reach the phone’s autofill as soon as the person has chosen Kovra for it', async () => {
  const { platform, autofillIndexes } = testPlatform({ hasAndroid: true })
  const { android } = platform
  assert(android)
  let enabled = false
  const overrides = {
    android: {
      ...android,
      setAutofillIndex: (entries: readonly object[]) =>
        enabled ? android.setAutofillIndex(entries) : Promise.reject(new Error('another service is chosen')),
      autofillStatus: async () => ({ supported: true, enabled, hasIndex: autofillIndexes.length > 0 }),
      openAutofillSettings: async () => void (enabled = true),
    },
  }
  await openVault(memoryChain(), { overrides }, ({ controller }) =>
    controller.saveEntry(null, { title: 'Bank', urls: ['https://bank.example'], password: 'p' }),
  )
  await press('Settings')
  await press('Open autofill settings')
  await screen.findByText('Kovra is your autofill service')
  await waitFor(() => expect(autofillIndexes.flat()).toMatchObject([{ title: 'Bank' }]))
})

test.each([
  ['by its button', () => press(/^Copy/)],
  ['by hand', (value: HTMLElement) => fireEvent.copy(value)],
])('a password that is copied %s from the editor’s generator is in the item, too', async (_, copy) => {
  await openVault(memoryChain())
  await press('New')
  await press('Generate')
  const shown = await screen.findByLabelText('Generated value')
  const password = shown.textContent
  assert(password)
  await copy(shown)
  await press('New one')
  act(closeTopSurface)
  expect((await field('Password')).value).toBe(password)
})

test('a password that is copied from the generator’s page is offered until an item has it, also after a lock', async () => {
  const { copied, lockHost, capture } = await openVault(
    memoryChain(),
    { hasAndroid: true },
    ({ controller }) => controller.saveEntry(null, { title: 'Bank', password: 'old' }),
  )
  const last = () => copied.at(-1)?.[0] ?? ''
  const copy = async () => {
    await press('Generator')
    await press(/^Copy/)
    await press('Items')
  }
  const unsaved = "The password you copied isn't saved yet."
  const isOffered = () => screen.queryByText(unsaved) !== null
  await copy()
  // Nothing else is held up by it.
  const app = { androidPackage: 'com.shop', androidCert: null, origin: null, url: null }
  act(() => capture({ ...app, username: 'mara', password: 'of another app' }))
  await screen.findByText('Save this login?')
  expect(isOffered()).toBe(true)
  await press('Cancel')
  await press('Discard')
  act(lockHost)
  await press('Unlock')
  await press('Settings')
  await press('Remove this vault from this device')
  await screen.findByText(unsaved)
  await press('Keep it')
  await press('Items')

  await press(/^Bank/)
  await press('Edit')
  await press('Put it in an item')
  expect([(await field('Name')).value, (await field('Password')).value]).toEqual(['Bank', last()])
  expect(isOffered()).toBe(false)
  await press('Save')
  await button('Edit')

  await copy()
  act(() => capture({ ...app, username: 'mara', password: last() }))
  await screen.findByText('Save this login?')
  expect(isOffered()).toBe(false)
  await press('Cancel')
  await press('Discard')
  await screen.findByText(unsaved)

  await press('New')
  await type('Password', 'my own')
  await copy()
  await press('Put it in an item')
  await press('Keep editing')
  expect((await field('Password')).value).toBe('my own')
  await press('Close')
  await press('Discard')
  act(lockHost)
  await press('Unlock')
  await press('Put it in an item')
  expect([(await field('Name')).value, (await field('Password')).value]).toEqual(['', last()])
})

test('closing Kovra during a save doesn’t ask whether to drop it, and loses nothing', async () => {
  const { chain, hold } = slowChain()
  const { lockHost } = await openVault(chain)
  await press('New')
  await type('Name', 'Bank')
  hold()
  await press('Save')
  act(closeTopSurface)
  act(closeTopSurface)
  await press('Wait')
  await press('Close')
  await press('Close anyway')
  expect(onClose).toHaveBeenCalledOnce()
  act(lockHost)
  await press('Unlock')
  expect((await field('Name')).value).toBe('Bank')
})

test('whoever leaves an item during its save isn’t asked whether to drop it, nor led back to it', async () => {
  const { chain, hold, held, letGo } = slowChain()
  await openVault(chain, {}, ({ controller }) => controller.saveEntry(null, { title: 'Shop' }))
  await press('New')
  await type('Name', 'Bank')
  hold()
  await press('Save')
  await waitFor(() => expect(held).toHaveLength(1))
  await press(/^Shop/)
  await button('Edit')
  letGo()
  await button(/^Bank/)
  await waitFor(() => expect(screen.queryByText("What you were typing isn't saved yet.")).toBeNull())
  screen.getByRole('heading', { name: 'Shop' })
})

test('the second half of a double tap neither deletes an item nor removes the vault', async () => {
  await openVault(memoryChain(), {}, ({ controller }) => controller.saveEntry(null, { title: 'Bank' }))
  await press(/^Bank/)
  await press('Delete')
  fireEvent.click(await button('Delete'))
  await press('Keep it')
  await press('Settings')
  await press('Remove this vault from this device')
  fireEvent.click(await button('Remove from this device'))
  await press('Keep it')
  await press('Items')
  expect(await screen.findAllByRole('button', { name: /^Bank/ })).toHaveLength(1)
})

test('closing Kovra during a deletion doesn’t end it without a word', async () => {
  const { chain, hold, letGo } = slowChain()
  await openVault(chain, {}, ({ controller }) => controller.saveEntry(null, { title: 'Bank' }))
  await press(/^Bank/)
  await press('Delete')
  hold()
  await press('Delete')
  await press('Close')
  await press('Close')
  await screen.findByText('Still saving')
  expect(onClose).not.toHaveBeenCalled()
  letGo()
  await screen.findByText('Your vault is empty.')
  expect(screen.queryByText('Still saving')).toBeNull()
})

test('nor does closing it leave a removal unfinished without a word', async () => {
  const { chain, hold, letGo } = slowChain()
  const friend = await testController({ chain })
  await friend.setUp()
  await openVault(chain, {}, async ({ controller }) => {
    const { id } = await controller.createFolder('Family')
    await controller.shareFolder(id, friend.controller.myCard().card, 'write')
  })
  await press('Sharing')
  await press('Remove')
  hold()
  await press('Remove')
  await button('Removing...')
  act(closeTopSurface)
  expect(screen.queryByRole('dialog')).toBeNull()
  for (const leave of [() => press('Close'), async () => act(closeTopSurface)]) {
    await leave()
    await screen.findByText('Still changing who has a folder')
    await press('Wait')
  }
  await press('Close')
  expect(onClose).not.toHaveBeenCalled()
  letGo()
  await waitFor(() => expect(screen.queryByText(/^Still changing|^Who you share with/)).toBeNull())
})

test('a hidden field is on the page only while its button is held, and an open one always', async () => {
  const fields = [
    { name: 'PIN', value: '0042', secret: true },
    { name: 'Branch', value: 'Harbor', secret: false },
  ]
  const { copied } = await openVault(memoryChain(), {}, ({ controller }) =>
    controller.saveEntry(null, { title: 'Bank', fields }),
  )
  await press(/^Bank/)
  await screen.findByText('Harbor')
  expect(document.body.innerHTML).not.toContain('0042')
  fireEvent.keyDown(await button('Hold to show PIN'), { key: ' ' })
  await screen.findByText('0042')
  await press('Copy PIN')
  await press('Copy Branch')
  expect(copied).toEqual([
    ['0042', 30_000],
    ['Harbor', undefined],
  ])
})

test('a search that finds nothing in one folder leads to the others', async () => {
  await openVault(memoryChain(), {}, async ({ controller }) => {
    await controller.saveEntry(null, { title: 'Bank' })
    await controller.createFolder('Work')
  })
  fireEvent.change(await screen.findByDisplayValue('All folders'), { target: { value: '2' } })
  await type('Search items', 'bank')
  await screen.findByText('Nothing in this folder matches "bank".')
  await press('All folders')
  expect(await button(/^Bank/)).toBeDefined()
})

test('a running import is still seen from another visit to its page, and "Close" doesn’t end it without a word', async () => {
  const { chain, hold } = slowChain()
  await openVault(chain)
  await press('Import')
  const csv = new File(['name,password\nA,1\nB,2'], 'all.csv')
  fireEvent.change(await field('CSV export'), { target: { files: [csv] } })
  hold()
  const request = vi.fn<(what: string) => Promise<unknown>>().mockResolvedValue(undefined)
  Object.assign(navigator, { wakeLock: { request } })
  onTestFinished(() => void Reflect.deleteProperty(navigator, 'wakeLock'))
  await press('Import 2 items')
  await press('Items')
  await press('Import')
  await screen.findByText('0 of 2')
  for (const leave of [() => press('Close'), async () => act(closeTopSurface)]) {
    await leave()
    await screen.findByText(/^0 of 2 items are saved\./)
    await press('Keep importing')
  }
  expect(onClose).not.toHaveBeenCalled()
  await press('Close')
  await press('Close anyway')
  expect(onClose).toHaveBeenCalledOnce()
  // A phone that falls asleep locks Kovra.
  expect(request).toHaveBeenCalledExactlyOnceWith('screen')
})

test('whoever is about to delete an imported file still reads which rows are in it alone', async () => {
  await openVault(memoryChain())
  await press('Import')
  const rows = ['name,url,password,card', 'A,,1,', 'B,b.com,,', 'C,c.com,,4111']
  fireEvent.change(await field('CSV export'), { target: { files: [new File([rows.join('\n')], 'all.csv')] } })
  await press('Import 1 items')
  await screen.findByText("Imported 1 items. 2 rows of the file weren't imported.")
  expect(document.body.textContent).toMatch(/Row 3: Empty row\..* aren't imported: card\./)
})

test('a file in another encoding is refused, as its names and notes would be lost', async () => {
  await openVault(memoryChain())
  await press('Import')
  const open = async (...parts: BlobPart[]) =>
    fireEvent.change(await field('CSV export'), { target: { files: [new File(parts, 'export.csv')] } })
  await open('name,password,note\nBank,p,', Uint8Array.of(0xd2, 0xf8))
  await screen.findByText(/^That file isn't UTF-8/)
  expect(screen.queryByRole('button', { name: /^Import \d/ })).toBeNull()
  await open('\uFEFFname,password,note\nBank,p,银')
  await button('Import 1 items')
})

test('a private key that is pasted keeps its line breaks, in an extra field, too', async () => {
  const { copied } = await openVault(memoryChain())
  const key = '-----BEGIN PRIVATE KEY-----\nbm9uZQ==\n-----END PRIVATE KEY-----\n'
  await press('New')
  await type('Name', 'Server')
  await press('Add a field')
  for (const label of ['Password', 'Field 1 value']) {
    await type(label, 'mistyped')
    fireEvent.select(await field(label), { target: { selectionStart: 0, selectionEnd: 8 } })
    fireEvent.paste(await field(label), { clipboardData: { getData: () => key } })
    fireEvent.change(await field(label)) // as a browser does when the field is left
  }
  await press('Save')
  await press('Copy password')
  await press('Copy field')
  expect(copied.map(([text]) => text)).toEqual([key, key])
})

test('what is typed while a save is under way stays in the editor, for the next save', async () => {
  const { chain, hold, letGo } = slowChain()
  await openVault(chain)
  await press('New')
  await type('Name', 'Bank')
  await type('Password', 'mistyped')
  hold()
  await press('Save')
  await type('Password', 'right')
  act(letGo)
  await press('Save')
  await press('Edit')
  expect((await field('Password')).value).toBe('right')
})

test('what is typed while an item moves beside an older copy is saved in the one that moved', async () => {
  const { chain, hold, letGo } = slowChain()
  const friend = await testController({ chain })
  await friend.setUp()
  await openVault(chain, {}, async ({ controller }) => {
    const id = await controller.saveEntry(null, { title: 'Bank' })
    const home = controller.getState().folders[0]?.id ?? ''
    const { id: family } = await controller.createFolder('Family')
    await controller.moveEntry(home, id, family, {})
    await controller.shareFolder(family, friend.controller.myCard().card, 'write')
    await friend.controller.sync()
    const [grant] = friend.state().grants
    await friend.controller.acceptGrant(grant ?? assert.fail(), controller.myCard().card)
    await friend.controller.sync()
    await controller.moveEntry(family, id, home, {})
    await friend.controller.saveEntry(family, { title: 'Changed' }, id)
  })
  await press(/^Changed/)
  await press('Edit')
  fireEvent.change(await screen.findByDisplayValue(/^Family/), { target: { value: '1' } })
  hold()
  await press('Save')
  await type('Password', 'typed')
  act(letGo)
  await press('Save')
  await screen.findByText('Login · Personal')
  await press('Edit')
  expect([(await field('Name')).value, (await field('Password')).value]).toEqual(['Changed', 'typed'])
})

test('what is typed goes only after a yes, and an editor without changes at once', async () => {
  await openVault(memoryChain(), {}, ({ controller }) => controller.saveEntry(null, { title: 'Bank' }))
  await press('New')
  await type('Password', 'in use already')
  fireEvent.keyDown(window, { key: 'Escape' })
  await press('Keep editing')
  expect((await field('Password')).value).toBe('in use already')
  await press(/Bank/)
  await press('Discard')
  await press('Edit')
  await press('Cancel')
  await button('Edit')
})

test('another item can be looked at while one is typed that cannot be saved now', async () => {
  const { lockHost } = await openVault(memoryChain(), {}, ({ controller }) =>
    controller.saveEntry(null, { title: 'Bank', password: 'p' }),
  )
  await press('New')
  await type('Password', 'in use already')
  const look = async () => {
    await press('Cancel')
    await press('Look at my other items')
    await press(/Bank/)
    await button('Copy password')
  }
  await look()
  await press('Edit')
  await press('Keep editing')
  expect((await field('Password')).value).toBe('in use already')
  await look()
  act(lockHost)
  await press('Unlock')
  expect((await field('Password')).value).toBe('in use already')
  await look()
  await press('Keep editing')
  await type('Name', 'Shop')
  await press('Save')
  await button('Edit')
  expect(screen.queryByText(/isn't saved yet/)).toBeNull()
})

test('neither "Close" nor a step back from another tab drops what is typed', async () => {
  const { lockHost } = await openVault(memoryChain())
  await press('Close')
  expect(onClose).toHaveBeenCalledOnce()
  await press('New')
  await type('Password', 'in use already')
  await press('Generator')
  act(closeTopSurface)
  expect((await field('Password')).value).toBe('in use already')
  await press('Close')
  await press('Keep editing')
  expect((await field('Password')).value).toBe('in use already')
  await press('Settings')
  await press('Remove this vault from this device')
  await screen.findByText("What you were typing isn't saved yet.")
  await press('Keep it')
  await press('Close')
  expect(onClose).toHaveBeenCalledOnce()
  await press('Close and keep it for later')
  expect(onClose).toHaveBeenCalledTimes(2)
  act(lockHost)
  await press('Unlock')
  expect((await field('Password')).value).toBe('in use already')
  await press('Close')
  await press('Discard')
  expect(onClose).toHaveBeenCalledTimes(3)
})

test.each([false, true])(
  'what is typed is there again after a lock, until it is saved or dropped (full device: %s)',
  async (isFull) => {
    const { lockHost, stored } = await openVault(memoryChain())
    if (isFull) stored.set = () => assert.fail('full')
    const relock = async () => {
      act(lockHost)
      await press('Unlock')
      await button('New')
    }
    await press('New')
    await type('Name', 'Bank')
    await type('Password', 'in use already')
    await relock()
    expect((await field('Password')).value).toBe('in use already')
    // Where the page alone still has it, closing Kovra would lose it.
    await press('Close')
    expect(screen.queryAllByText('Close and keep it for later')).toHaveLength(isFull ? 0 : 1)
    await press('Keep editing')
    expect(JSON.stringify([...stored])).not.toContain('in use')
    await press('Save')
    await button('Edit')
    await relock()
    expect(screen.queryByLabelText('Password')).toBeNull()

    await press('New')
    await type('Password', 'dropped')
    await press('Close')
    await press('Discard')
    await relock()
    expect(screen.queryByLabelText('Password')).toBeNull()
  },
)

test('an edit that is too long to be saved is there again after a lock, to be shortened', async () => {
  const { lockHost } = await openVault(memoryChain(), {}, ({ controller }) =>
    controller.saveEntry(null, { title: 'Bank' }),
  )
  await press(/Bank/)
  await press('Edit')
  await type('Notes', 'n'.repeat(20_001))
  await press('Save')
  await screen.findByRole('alert')
  act(lockHost)
  await press('Unlock')
  expect((await field('Notes')).value).toHaveLength(20_001)
  await type('Notes', 'short')
  await press('Save')
  await button('Edit')
})

/** While `holds`, posts land and their answers never come. */
function deafChain() {
  const chain = memoryChain()
  const deaf = { holds: false, landed: 0 }
  const post: BucketClient['post'] = async (items) => {
    const posted = await chain.post(items)
    if (deaf.holds) await new Promise<void>(() => deaf.landed++)
    return posted
  }
  const lockDuringSave = async (lockHost: () => void) => {
    Object.assign(deaf, { holds: true, landed: 0 })
    await press('Save')
    await waitFor(() => expect(deaf.landed).toBe(1))
    deaf.holds = false
    act(lockHost)
    await press('Unlock')
    await button(/^Synced/)
  }
  return { chain: { ...chain, post }, lockDuringSave }
}

test('an item whose save was under way at a lock isn’t offered as unsaved once it has landed', async () => {
  const { chain, lockDuringSave } = deafChain()
  // As an import has written it.
  const shop = { title: 'Shop', password: 'old', urls: ['shop.example'] }
  const { lockHost, laptop, folder, id } = await openWithLaptop(chain, shop)
  await press('New')
  await type('Name', 'Bank')
  await lockDuringSave(lockHost)
  expect(screen.queryByLabelText('Name')).toBeNull()
  await button(/Bank/)

  await press(/Shop/)
  await press('Edit')
  await type('Password', 'new')
  await laptop.controller.saveEntry(folder, { notes: 'n' }, id)
  await lockDuringSave(lockHost)
  expect(screen.queryByLabelText('Name')).toBeNull()
})

test.each(['new', ''])(
  'an item that a lock has stopped between two folders is offered until it has left the old one (typed: "%s")',
  async (typed) => {
    const { chain, lockDuringSave } = deafChain()
    const { lockHost } = await openVault(chain, {}, async ({ controller }) => {
      await controller.saveEntry(null, { title: 'Bank' })
      await controller.createFolder('Work')
    })
    await press('Bank Login')
    await press('Edit')
    fireEvent.change(await screen.findByDisplayValue('Personal'), { target: { value: '1' } })
    if (typed) await type('Password', typed)
    await lockDuringSave(lockHost)
    await press('Save')
    await screen.findByText('Login · Work')
    expect(screen.getAllByText('Bank', { selector: '.z-name' })).toHaveLength(1)
  },
)

test('what was typed before a lock replaces a newer password only after a yes', async () => {
  const real = memoryChain()
  let answered = Promise.resolve()
  let answer = () => {}
  const chain: BucketClient = {
    ...real,
    blockCounts: (buckets) => answered.then(() => real.blockCounts(buckets)),
  }
  const { lockHost, laptop, folder, id } = await openWithLaptop(chain, { title: 'Bank', password: 'old' })
  const passwordElsewhere = async () => {
    await laptop.controller.sync()
    return laptop.state().entries[0]?.entry.password
  }
  await press(/Bank/)
  await press('Edit')
  await type('Password', 'half')
  act(lockHost)
  await laptop.controller.saveEntry(folder, { password: 'newer' }, id)
  answered = new Promise((resolve) => (answer = resolve))
  await press('Unlock')
  await press('Save')
  await press('Generator')
  act(answer)
  await button(/^Synced/)
  await press('Items')
  await press('Save')
  await press('Keep editing')
  expect(await passwordElsewhere()).toBe('newer')
  await press('Save')
  await press('Save mine')
  await button('Edit')
  expect(await passwordElsewhere()).toBe('half')
})

test('a password that another device changed survives an edit of the older item, and its earlier version comes back', async () => {
  const chain = memoryChain()
  const bank = { title: 'Bank', password: 'old', notes: 'n' }
  const { laptop, folder, id } = await openWithLaptop(chain, bank)
  await press(/Bank/)
  await press('Edit')
  await laptop.controller.saveEntry(folder, { password: 'new' }, id)
  fireEvent.click(await field('Pin to the top'))
  await press('Save')
  await press(/^Synced/)
  await laptop.controller.sync()
  expect(laptop.state().entries[0]?.entry).toMatchObject({ ...bank, password: 'new', favorite: true })

  fireEvent.click(await screen.findByText('Earlier versions'))
  await press(/Different: Password · /)
  await press('Bring this version back')
  await waitFor(() => expect(screen.queryByRole('dialog')).toBeNull())
  await laptop.controller.sync()
  expect(laptop.state().entries[0]?.entry.password).toBe('old')
})

test.each([
  [
    'deleted its folder',
    async (laptop: TestController, work: string) => laptop.controller.deleteFolder(work),
  ],
  [
    'moved the item',
    async ({ controller, state }: TestController, work: string) => {
      const [item] = state().entries
      const home = state().folders.find(({ id }) => id !== work)
      if (item && home) await controller.moveEntry(work, item.id, home.id, item.entry, item.entry)
    },
  ],
])('an edit is saved once although another device has %s', async (_, change) => {
  const chain = memoryChain()
  const laptop = await testController({ chain })
  const bank = { title: 'Bank', username: 'me', password: 'old' }
  let work = ''
  const { lockHost } = await openVault(chain, {}, async ({ controller, parts }) => {
    work = (await controller.createFolder('Work')).id
    await controller.saveEntry(work, bank)
    await laptop.controller.recover({ ...parts, unlock: 'device' })
    await laptop.controller.sync()
  })
  await press(/Bank/)
  await press('Edit')
  await type('Password', 'in use already')
  await change(laptop, work)
  act(lockHost)
  await press('Unlock')
  await button(/^Synced/)
  await press('Save')
  await button('Edit')
  await laptop.controller.sync()
  expect(laptop.state().entries).toMatchObject([{ entry: { ...bank, password: 'in use already' } }])
})

test('a folder takes along only the items that were shown in the question', async () => {
  const { laptop, folder } = await openWithLaptop(memoryChain(), { title: 'Bank' })
  await laptop.controller.saveEntry(folder, { title: 'Shop' })
  await press('Manage folders')
  await press('Delete')
  await screen.findByText(/its 1 item /)
  await press('Delete folder')
  await screen.findByText(/has saved new items in this folder/)
  await screen.findByText(/its 2 items/)
  await laptop.controller.sync()
  expect(laptop.titles()).toEqual(['Bank', 'Shop'])
  await press('Delete folder')
  await waitFor(() => expect(screen.queryByText(/its 2 items/)).toBeNull())
  await laptop.controller.sync()
  expect(laptop.titles()).toEqual([])
})

test('an edit whose folder is gone starts a private one where only a shared one is left', async () => {
  const chain = memoryChain()
  const friend = await testController({ chain })
  await friend.setUp()
  const { laptop, folder } = await openWithLaptop(chain, { title: 'Bank' })
  await press(/Bank/)
  await press('Edit')
  await type('Password', 'mine')
  const { id } = await laptop.controller.createFolder('Family')
  await laptop.controller.shareFolder(id, friend.controller.myCard().card, 'read')
  await laptop.controller.deleteFolder(folder)
  await press(/^Synced/)
  await screen.findByDisplayValue('Personal (new)')
  await press('Save')
  await button('Edit')
  await laptop.controller.sync()
  const { folders, entries } = laptop.state()
  expect(folders.find((one) => one.id === entries[0]?.folder)?.shared).toBe(false)
})

test('a folder is shared only after the tick, and its member is named and can be removed', async () => {
  const chain = memoryChain()
  const friend = await testController({ chain })
  await friend.setUp()
  const theirs = friend.controller.myCard().vaultId
  await openVault(chain, {
    overrides: { personOf: async (vault) => (vault === theirs ? '@ben' : undefined) },
  })
  await press('Sharing')
  const { cardHex, safety } = friend.controller.myCard()
  await type('Their vault id or card', cardHex)
  await press('Look up')
  expect((await field(/^Their safety number/)).textContent).toBe(safety.replaceAll(' ', ''))
  expect((await button('Share "Personal"')).disabled).toBe(true)
  fireEvent.click(await field(/^I compared it/))
  await press('Share "Personal"')
  await screen.findByText('may change it')
  await screen.findByText('@ben')
  await friend.controller.sync()
  expect(friend.state().grants).toHaveLength(1)
  await press('Remove')
  await screen.findByText(/^@ben stops reading "Personal"/)
  await press('Remove')
  await waitFor(() => expect(screen.queryByText('Who you share with')).toBeNull())
})

test('a folder is offered by the person whose vault it is, as far as the wallet knows them', async () => {
  const chain = memoryChain()
  const friend = await testController({ chain })
  await friend.setUp()
  const { id } = await friend.controller.createFolder('Home')
  await openVault(chain, { overrides: { personOf: async () => '@ben' } }, ({ controller }) =>
    friend.controller.shareFolder(id, controller.myCard().card, 'read'),
  )
  await press(/^Sharing/)
  // The list hasn't looked yet who has signed it.
  fireEvent.click(await screen.findByText(`from ${shortId(friend.controller.myCard().vaultId)}`))
  expect(await screen.findByText('From @ben, with read-only access.')).toBeTruthy()
})

test('an offer under the id of somebody known is not called theirs while nothing shows that they signed it', async () => {
  const chain = memoryChain()
  const friend = await testController({ chain })
  await friend.setUp()
  await friend.controller.publishCard()
  const { card, vaultId } = friend.controller.myCard()
  const thief = { ...keysOf('mallory'), vaultId: card.vaultId }
  await openVault(chain, { overrides: { personOf: async () => '@ben' } }, ({ controller }) =>
    offer(chain, thief, controller.myCard().card, {}),
  )
  await press(/^Sharing/)
  fireEvent.click(await screen.findByText('Offered'))
  await screen.findByText(/^Their card isn't published/)
  expect(screen.queryByText(/@ben/)).toBeNull()
  expect(screen.getByText(/with permission to add and change items\.$/).textContent).toContain(
    shortId(vaultId),
  )
})

test('the folder that is about to be shared stays the same when another device’s newer one arrives', async () => {
  const chain = memoryChain()
  const friend = await testController({ chain })
  await friend.setUp()
  const { laptop } = await openWithLaptop(chain, { title: 'Bank' })
  await press('Sharing')
  await type('Their vault id or card', friend.controller.myCard().cardHex)
  await press('Look up')
  await button('Share "Personal"')
  await laptop.controller.createFolder('Accounts')
  await press(/^Synced/)
  await screen.findByText('Accounts')
  expect(await button('Share "Personal"')).toBeDefined()
})

test("a share that couldn't finish is called off, and nobody gets the folder later", async () => {
  const chain = memoryChain()
  const friend = await testController({ chain })
  await friend.setUp()
  await openVault(chain, {}, ({ controller }) => controller.publishCard())
  await press('Sharing')
  await type('Their vault id or card', friend.controller.myCard().cardHex)
  await press('Look up')
  fireEvent.click(await field(/^I compared it/))
  const { post } = chain
  chain.post = () => Promise.reject(new Error('offline'))
  await press('Share "Personal"')
  await screen.findByText(/^Adding\.\.\. not finished yet/)
  await screen.findByText(/^Sharing didn't finish/)
  chain.post = post
  await press('Remove')
  await press('Remove')
  await waitFor(() => expect(screen.queryByText('Who you share with')).toBeNull())
  expect(screen.queryByText(/^Sharing didn't finish/)).toBeNull()
  await press(/^Synced/)
  await button(/^Synced/)
  await friend.controller.sync()
  expect(friend.state().grants).toEqual([])
})

test('a share is promised for later only where it has begun, not where a removal waits', async () => {
  const chain = memoryChain()
  const { post, blockCount } = chain
  let failing: 'none' | 'posts' | 'all' = 'none'
  chain.post = (items) => (failing === 'none' ? post(items) : Promise.reject(new Error('offline')))
  chain.blockCount = (bucket) =>
    failing === 'all' ? Promise.reject(new Error('offline')) : blockCount(bucket)
  const [removed, friend] = [await testController({ chain }), await testController({ chain })]
  for (const { setUp } of [removed, friend]) await setUp()
  await openVault(chain, {}, async ({ controller, state }) => {
    await controller.saveEntry(null, { title: 'Bank' })
    await controller.shareFolder(state().folders[0]?.id ?? '', removed.controller.myCard().card, 'write')
  })
  const shareWith = async ({ controller }: TestController) => {
    await type('Their vault id or card', controller.myCard().cardHex)
    await press('Look up')
    fireEvent.click(await field(/^I compared it/))
    await press('Share "Personal"')
  }
  await press('Sharing')
  failing = 'all'
  await press('Remove')
  await press('Remove')
  await press('Cancel')
  for (const one of [removed, friend]) {
    await shareWith(one)
    await screen.findByText('Offline.')
    expect(screen.queryByText(/^Sharing didn't finish/)).toBeNull()
  }
  failing = 'posts'
  await press('Share "Personal"')
  await screen.findByText(/^Sharing didn't finish: Offline\. Kovra will try again/)
  failing = 'none'
  await press('Try again now')
  await screen.findByText('may change it')
  for (const { controller } of [removed, friend]) await controller.sync()
  expect(friend.state().grants).toHaveLength(1)
})

test('whoever picks between two shared folders of one name sees whose the other one is', async () => {
  const chain = memoryChain()
  const friend = await testController({ chain })
  await friend.setUp()
  await friend.controller.createFolder('Home')
  await openVault(chain, {}, async ({ controller, state }) => {
    const { id } = await controller.createFolder('Home')
    await controller.shareFolder(id, friend.controller.myCard().card, 'write')
    await friend.controller.shareFolder(
      friend.state().folders[0]?.id ?? '',
      controller.myCard().card,
      'write',
    )
    await controller.sync()
    const [offer] = state().grants
    assert(offer)
    await controller.acceptGrant(offer, friend.controller.myCard().card)
  })
  await press('New')
  const { vaultId } = friend.controller.myCard()
  const choices = screen.getAllByRole('option').map((one) => one.textContent)
  expect(choices).toEqual(expect.arrayContaining(['Home (shared)', `Home (shared) · ${shortId(vaultId)}`]))
})

test.each(['Removing them', 'Sharing'])(
  'whoever has gone on to their items hears it all the same: %s didn’t finish',
  async (what) => {
    const chain = memoryChain()
    const [friend, colleague] = [await testController({ chain }), await testController({ chain })]
    for (const { setUp } of [friend, colleague]) await setUp()
    await openVault(chain, {}, async ({ controller }) => {
      const { id } = await controller.createFolder('Family')
      await controller.shareFolder(id, friend.controller.myCard().card, 'write')
    })
    await press('Sharing')
    const posts: (() => void)[] = []
    const fail = () => new Promise<never>((_, reject) => posts.push(() => reject(new Error('offline'))))
    if (what === 'Sharing') {
      await type('Their vault id or card', colleague.controller.myCard().cardHex)
      await press('Look up')
      fireEvent.click(await field(/^I compared it/))
      chain.post = fail
      await press('Share "Family"')
    } else {
      await press('Remove')
      chain.post = fail
      await press('Remove')
      await press('Cancel')
    }
    await waitFor(() => expect(posts).not.toEqual([]))
    await press('Items')
    chain.post = () => Promise.reject(new Error('offline'))
    posts.forEach((end) => end())
    const said = expect.stringContaining(`${what} didn't finish: Offline.`)
    await waitFor(() => expect(currentToasts().map(({ text }) => text)).toContainEqual(said))
  },
)

test('a removal that ends doesn’t answer the question about the next person', async () => {
  const { chain, hold, held, letGo } = slowChain()
  const people = [await testController({ chain }), await testController({ chain })]
  for (const { setUp } of people) await setUp()
  await openVault(chain, {}, async ({ controller }) => {
    const { id } = await controller.createFolder('Family')
    for (const one of people) await controller.shareFolder(id, one.controller.myCard().card, 'write')
  })
  await press('Sharing')
  const [first] = await screen.findAllByRole('button', { name: 'Remove' })
  assert(first)
  fireEvent.click(first)
  hold()
  await press('Remove')
  await waitFor(() => expect(held).toHaveLength(1))
  await press('Cancel')
  await press('Remove')
  letGo()
  await waitFor(() => expect(screen.queryByText(/^Removing\.\.\./)).toBeNull())
  await press('Remove')
  await waitFor(() => expect(screen.queryByRole('dialog')).toBeNull())
  expect(screen.queryByText('Who you share with')).toBeNull()
})

test('a share that a lock has stopped half-way isn’t called undone: it goes on at the next unlock', async () => {
  const { chain, hold, held, letGo } = slowChain()
  const friend = await testController({ chain })
  await friend.setUp()
  const { lockHost } = await openVault(chain, {}, ({ controller }) => controller.publishCard())
  await press('Sharing')
  await type('Their vault id or card', friend.controller.myCard().cardHex)
  await press('Look up')
  fireEvent.click(await field(/^I compared it/))
  hold()
  await press('Share "Personal"')
  await waitFor(() => expect(held).toHaveLength(1))
  act(lockHost)
  letGo()
  await press('Unlock')
  await press('Sharing')
  await screen.findByText('may change it')
  expect(currentToasts().filter(({ text }) => text.includes('Nothing was saved'))).toEqual([])
})

test('a share of many items says how far it is, is not closed without a word, and goes on after a lock with one', async () => {
  const chain = memoryChain()
  const held: (() => void)[] = []
  let lets = Infinity
  const post: typeof chain.post = async (items) => {
    if (lets-- <= 0) await new Promise<void>((land) => held.push(land))
    return chain.post(items)
  }
  const friend = await testController({ chain })
  await friend.setUp()
  const { lockHost } = await openVault({ ...chain, post }, {}, async ({ controller, state }) => {
    await controller.publishCard()
    const rows = Array.from({ length: 30 }, (_, at) => `${at},p`)
    const preview = controller.previewImport(['name,password', ...rows].join('\n'))
    await controller.runImport(preview, { folderId: state().folders[0]?.id })
  })
  await press('Sharing')
  await type('Their vault id or card', friend.controller.myCard().cardHex)
  await press('Look up')
  fireEvent.click(await field(/^I compared it/))
  // The announcement, the cutoff, the offer, and the first items.
  lets = 3 + 24
  await press('Share "Personal"')
  const isAskedAbout = async () => {
    await screen.findByText(/^24 of 30 items are ready/)
    await press('Close')
    await screen.findByText('Still changing who has a folder')
    await press('Wait')
  }
  await isAskedAbout()
  act(lockHost)
  await press('Unlock')
  await screen.findByText('Still changing who has "Personal"')
  await isAskedAbout()
  lets = Infinity
  held.forEach((land) => land())
  await waitFor(() => expect(screen.queryByText(/items are ready/)).toBeNull())
  await press('Close')
  expect(onClose).toHaveBeenCalledOnce()
})

test('Enter opens the vault and saves an item, but not from a field of several lines', async () => {
  const { lockHost } = await openVault(memoryChain())
  act(lockHost)
  const enter = (target: Element | null) => fireEvent.keyDown(target ?? assert.fail(), { key: 'Enter' })
  await button('Unlock')
  enter(document.activeElement)
  await press('New')
  await type('Name', 'Bank')
  enter(await field('Notes'))
  expect(screen.queryByText('Saving...')).toBeNull()
  enter(await field('Name'))
  await button(/^Bank/)
})

test('a new item stays out of a folder that is just being shared', async () => {
  const chain = memoryChain()
  const friend = await testController({ chain })
  await friend.setUp()
  await openVault(chain, {}, async ({ controller }) => {
    await controller.createFolder('Family')
    await controller.publishCard()
  })
  await press('Sharing')
  await type('Their vault id or card', friend.controller.myCard().cardHex)
  await press('Look up')
  fireEvent.click(await field(/^I compared it/))
  const { post } = chain
  const isAnnounced = new Promise<void>((resolve) => {
    chain.post = async (items) => {
      chain.post = () => (resolve(), new Promise(() => undefined))
      return post(items)
    }
  })
  await press('Share "Family"')
  await isAnnounced
  await press('Items')
  await press('New')
  expect(await screen.findAllByDisplayValue('Personal')).toHaveLength(1)
})

test("a share is accepted with its sender's card and no other, and read-only items have no Edit", async () => {
  const chain = memoryChain()
  const owner = await testController({ chain })
  await owner.setUp()
  const { id } = await owner.controller.createFolder('Family')
  await owner.controller.saveEntry(id, { title: 'Wi-Fi', password: 'p' })
  let ownCard = ''
  await openVault(chain, {}, async ({ controller }) => {
    ownCard = controller.myCard().cardHex
    await owner.controller.shareFolder(id, controller.myCard().card, 'read')
    // The node doesn't have the owner's card.
    const bucket = cardBucket(owner.controller.myCard().vaultId)
    chain.logs.splice(0, Infinity, ...chain.logs.filter((log) => log.bucket !== bucket))
  })
  await press('Review')
  await press(/^Family/)
  await type('Their card', ownCard)
  await press('Check card')
  await screen.findByText(/^That card belongs to another vault/)
  await type('Their card', owner.controller.myCard().cardHex)
  await press('Check card')
  fireEvent.click(await field(/^It matches/))
  await press('Accept')
  await press('Items')
  await press(/Wi-Fi/)
  await button('Copy password')
  expect(screen.queryByRole('button', { name: 'Edit' })).toBeNull()
})

test('a new item starts in a private folder, and is moved and deleted', async () => {
  const chain = memoryChain()
  const friend = await testController({ chain })
  await friend.setUp()
  await openVault(chain, {}, async ({ controller }) => {
    await controller.createFolder('Home')
    const { id } = await controller.createFolder('Family')
    await controller.shareFolder(id, friend.controller.myCard().card, 'read')
  })
  await press('New')
  await type('Name', 'Bank')
  await press('Save')
  expect((await screen.findByText(/^Login · /, { selector: 'p' })).textContent).toBe('Login · Personal')
  await press('Edit')
  fireEvent.change(await screen.findByDisplayValue('Personal'), { target: { value: '0' } })
  await press('Save')
  await screen.findByText('Login · Family (shared)')
  const warning = 'The people who share "Family" with you lose this item.'
  await press('Edit')
  expect(screen.queryByText(warning)).toBeNull()
  fireEvent.change(await screen.findByDisplayValue('Family (shared)'), { target: { value: '1' } })
  await screen.findByText(warning)
  await press('Cancel')
  await press('Delete')
  await screen.findByText(new RegExp(warning))
  await press('Delete')
  await screen.findByText('Your vault is empty.')
})

test('a passkey is added, and the unlock changes back and forth', async () => {
  const credentials: Uint8Array[] = []
  await openVault(memoryChain(), { credentials })
  await press('Settings')
  await press('Add a passkey')
  await press('Use a device key instead')
  await press('Use my passkey instead')
  await button('Use a device key instead')
  await press('Lock')
  await press('Unlock with passkey')
  await button(/^Synced/)
  expect(credentials).toHaveLength(1)
})

test("a host's update and moving notices are shown until they are put off", async () => {
  const overrides = { shell: 'android', checkUpdates: true, suggestWallet: true } as const
  const { platform, stored } = testPlatform({ overrides })
  const fetchFn = async () => Response.json({ version: '0.2.0' })
  show(platform, memoryChain(), fetchFn)
  await screen.findByText('ZELVAR Kovra 0.2.0 is out')
  await press('Later')
  await press('Not now')
  await waitFor(() => expect(screen.queryByText(/is out|now lives/)).toBeNull())
  expect(stored.get('kovra.walletNotice.v1')).toBe('dismissed')
})
