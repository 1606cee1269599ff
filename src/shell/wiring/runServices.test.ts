import { beforeEach, expect, test, vi } from 'vitest'

import { useSettingsStore } from '#app/settings/settings.ts'
import { pause } from '#lib/pause.ts'

import type { ServiceHost, ServiceRow } from './RoomWiring.ts'
import { runServices } from './runServices.ts'

const host = {} as ServiceHost
let log: string[]
const logged =
  (name: string): ServiceRow['load'] =>
  async () => {
    log.push(`load ${name}`)
    return () => {
      log.push(`start ${name}`)
      return () => void log.push(`stop ${name}`)
    }
  }
const news = () => pause(0).then(() => log.splice(0))

beforeEach(() => {
  log = []
  useSettingsStore.setState({ loaded: true, pqAccountEnabled: false })
})

test('a service is loaded only once it is wanted, and runs once however often it is switched meanwhile', async () => {
  const { stop } = runServices([{ when: (settings) => settings.pqAccountEnabled, load: logged('a') }], host)
  expect(await news()).toEqual([])
  for (const pqAccountEnabled of [true, false, true, true]) useSettingsStore.setState({ pqAccountEnabled })
  expect((await news()).filter((line) => line !== 'load a')).toEqual(['start a'])
  useSettingsStore.setState({ pqAccountEnabled: false })
  expect(await news()).toEqual(['stop a'])
  stop()
})

test('code that arrives after the lock starts nothing', async () => {
  const { stop, recheck } = runServices([{ load: logged('a') }], host)
  stop()
  recheck()
  expect(await news()).not.toContain('start a')
})

test('one that was not needed, or did not load, gets another chance and holds up no other', async () => {
  vi.spyOn(console, 'warn').mockImplementation(() => undefined)
  let later = false
  const { stop, recheck } = runServices(
    [
      { needed: async () => later, load: logged('orders') },
      { load: () => (later ? logged('mail')() : Promise.reject(new Error('offline'))) },
      { load: logged('mesh') },
    ],
    host,
  )
  expect(await news()).toEqual(['load mesh', 'start mesh'])
  later = true
  recheck()
  expect((await news()).toSorted()).toEqual(['load mail', 'load orders', 'start mail', 'start orders'])
  stop()
  expect(await news()).toEqual(['stop orders', 'stop mail', 'stop mesh'])
})
