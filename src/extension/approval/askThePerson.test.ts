import 'fake-indexeddb/auto'

import { expect, test, vi } from 'vitest'

import { grantKeyOf } from '#guard/permissions/core/siteGrant.ts'
import { grantSite } from '#guard/permissions/sitePermissions.ts'
import { approveSiteCall, rejectSiteCall } from '#guard/pipeline/sitePipeline.ts'
import { useSiteQueue } from '#guard/pipeline/useSiteQueue.ts'
import { sitesWorld } from '#guard/testing/sitesWorld.ts'

import { askThePerson } from './askThePerson.ts'

const here = sitesWorld()

test('a payment counts as under way only until the sheet asks about it again', async () => {
  const told: unknown[] = []
  const sendMessage = async (message: object) => ({ ok: told.push(message) > 0 })
  vi.stubGlobal('chrome', { runtime: { id: 'x', sendMessage } })
  vi.stubGlobal('location', new URL('chrome-extension://x/'))
  const origin = 'https://shop.example'
  const key = grantKeyOf('ext', origin)
  const terms = { level: 'trade', dailyCapUsd: 200, allowApprovals: false, onlyChain: undefined } as const
  grantSite({ key, transport: 'ext', origin }, terms)
  const pay = async (id: string) => {
    const { evmAddress } = here.account
    const params = [{ from: evmAddress, to: `0x${'1'.repeat(40)}`, value: '0x5af3107a4000' }]
    const request = {
      origin,
      method: 'eth_sendTransaction',
      params,
      chainId: '0x2105',
      granted: [evmAddress],
    }
    const done = askThePerson(id, { ...request, grantedSolana: null, grantedNear: null })
    await expect.poll(() => useSiteQueue.getState().queue[0]?.site).toBeDefined()
    await approveSiteCall(id)
    return { done }
  }
  const first = await pay('1')
  await first.done
  const second = await pay('2')
  expect(told).toMatchObject([
    { id: '1', on: true },
    { id: '1', type: 'zelvar-approve' },
    { id: '2', on: true },
    { id: '2', on: false },
  ])
  await rejectSiteCall('2')
  await second.done
})
