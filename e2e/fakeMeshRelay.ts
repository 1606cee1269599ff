import type { Page } from 'playwright-core'

import { fakeShell, tellFromPlugin } from './fakeShell.ts'

interface Phone {
  readonly id: string
  readonly page: Page
  granted: boolean
  enabled: boolean
  running: boolean
  /** What its NFC tag says. */
  tag?: string | undefined
}

interface Options {
  peer: string
  chunks: string[]
  url: string
}

/** The smallest write that Bluetooth guarantees, so that every packet is split. */
const MAX_WRITE = 20

/** The `MeshRelay` plugins of phones in one room. */
export function fakeMeshRelay() {
  const phones: Phone[] = []
  const running = () => phones.filter((phone) => phone.running)

  const answer = async (phone: Phone, method: string, { peer, chunks, url }: Options) => {
    const { granted, enabled } = phone
    if (method === 'status')
      return { supported: true, canAdvertise: true, granted, enabled, running: phone.running }
    if (method === 'tagStatus') return { supported: true, enabled: true }
    if (method === 'start' && !(granted && enabled))
      return { failsWith: granted ? 'bluetooth-off' : 'denied' }
    if (method === 'start' || method === 'stop') phone.running = method === 'start'
    if (method === 'setTag' || method === 'clearTag') phone.tag = url
    if (method !== 'write') return undefined
    const other = running().find(({ id }) => id === peer)
    if (!other) return { failsWith: 'gone' }
    for (const data of chunks) await tellFromPlugin(other.page, 'data', { peer: phone.id, data })
    return undefined
  }

  return {
    /** Before the page loads the app. */
    add: async (page: Page): Promise<void> => {
      const phone = { id: `phone-${phones.length}`, page, granted: true, enabled: true, running: false }
      phones.push(phone)
      await fakeShell(page, 'MeshRelay', (method, options: Options) => answer(phone, method, options))
    },
    phoneOf: (page: Page): Phone => {
      const phone = phones.find((one) => one.page === page)
      if (!phone) throw new Error('This page is not in the room.')
      return phone
    },
    /** Every running relay connects to every other once, as they do again and again by themselves. */
    meet: async () => {
      for (const phone of running())
        for (const { id } of running().filter((other) => other !== phone))
          await tellFromPlugin(phone.page, 'peer', { peer: id, maxWrite: MAX_WRITE })
    },
    turnBluetoothOff: (phone: Phone) => {
      Object.assign(phone, { enabled: false, running: false })
      return tellFromPlugin(phone.page, 'state', { running: false, reason: 'bluetooth-off' })
    },
  }
}
