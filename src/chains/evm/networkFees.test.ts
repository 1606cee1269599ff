import 'fake-indexeddb/auto'

import { formatGwei, parseGwei, parseTransaction, toHex } from 'viem'
import { expect, onTestFinished, test } from 'vitest'

import { listeningWorld } from '#chains/testing/listeningWorld.ts'
import { someone, testWallet } from '#chains/testing/testWallet.ts'
import { FAULTS } from '#world/faults.ts'

import { sendCall } from './sendCall.ts'

const net = await listeningWorld()

test.each<[string, (number | 'busy')[], number]>([
  ['one node that lies burns nothing', [50_000, 1, 1], 1],
  ['nor where it answers for one that is busy', ['busy', 50_000, 1], 1],
  ['nor where there are only two', [50_000, 1], 1],
  ['a busy network is paid', [60, 50, 55], 60],
  ['nor does one that names too little hold a payment up', [60, 1, 55], 60],
  ['nodes may differ by cents', [5, 1, 1], 5],
])('%s', async (_, tips, signed) => {
  const { chain, account, keyring } = await testWallet(net, { endpoints: tips.length })
  for (const [at, tip] of tips.entries()) {
    const on = 'eth_maxPriorityFeePerGas'
    const fault = tip === 'busy' ? FAULTS.tooManyRequests : { on, result: toHex(parseGwei(String(tip))) }
    onTestFinished(net.world.fault(`base-${at + 1}`, { ...fault, times: Infinity }))
  }
  const paid: (bigint | undefined)[] = []
  const watched: typeof keyring = {
    signEvmTransaction: async (...asked) => {
      const raw = await keyring.signEvmTransaction(...asked)
      paid.push(parseTransaction(raw).maxPriorityFeePerGas)
      return raw
    },
  }
  const call = { to: someone(), value: 1n }
  expect(await sendCall({ chain, account, keyring: watched, call })).toMatchObject({ is: 'done' })
  expect(paid.map((tip) => formatGwei(tip ?? 0n))).toEqual([String(signed)])
})
