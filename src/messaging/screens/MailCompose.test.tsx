import 'fake-indexeddb/auto'

import { cleanup, fireEvent, render, screen } from '@testing-library/react'
import { expect, onTestFinished, test, vi } from 'vitest'

import { listeningWorld } from '#chains/testing/listeningWorld.ts'
import { emptyOutbox, textsOf, twoWallets } from '#messaging/testing/twoWallets.ts'

import { MailCompose } from './MailCompose.tsx'

const { world, origin } = await listeningWorld({ with: ['mail'] })

test('a first message is there again after a look at something else, until it is sent', async () => {
  vi.stubGlobal('fetch', world.fetch)
  onTestFinished(() => void vi.unstubAllGlobals())
  const { ann, bob } = await twoWallets(world, origin)
  const onOpen = vi.fn<() => void>()
  const to = () => screen.getByLabelText<HTMLInputElement>('To')
  const words = () => screen.findByLabelText<HTMLTextAreaElement>(/first message/i)
  const reopen = () => {
    cleanup()
    render(<MailCompose mailer={ann} onOpen={onOpen} onBack={() => undefined} />)
  }
  reopen()
  fireEvent.change(to(), { target: { value: bob.key } })
  fireEvent.click(screen.getByRole('button', { name: 'Next' }))
  fireEvent.change(await words(), { target: { value: ' See you at ten ' } })
  reopen()
  fireEvent.click(screen.getByRole('button', { name: 'Next' }))
  expect((await words()).value).toBe(' See you at ten ')
  fireEvent.click(screen.getByRole('button', { name: /^Start/ }))
  await vi.waitFor(() => expect(onOpen).toHaveBeenCalledOnce())
  expect(await textsOf(ann)).toEqual(['See you at ten'])
  reopen()
  expect(to().value).toBe('')
  await emptyOutbox(ann)
})
