import { expect, test } from 'vitest'

import { confirmNetwork } from './confirmNetwork.ts'
import { type ManualNetwork, readManualNetwork, userNetwork } from './userNetwork.ts'

const typed: ManualNetwork = {
  name: ' Ours ',
  chainId: '777',
  symbol: 'OUR',
  rpc: ' https://node.example ',
  explorer: '',
}

test.each<[string, Partial<ManualNetwork>, string]>([
  ['no name', { name: ' ' }, 'required'],
  ['no number', { chainId: '0' }, 'required'],
  ['half a network', { chainId: '1.5' }, 'required'],
  ['a node that anyone can listen to', { rpc: 'http://node.example' }, 'rpc'],
  ['a script for an explorer', { explorer: 'javascript:alert(1)' }, 'explorer'],
  ['a network that is there', { chainId: '8453' }, 'builtIn'],
])('%s is refused', (_what, wrong, fault) => {
  expect(readManualNetwork({ ...typed, ...wrong })).toBe(fault)
})

test('what was typed becomes a network that links and reads work with', () => {
  const facts = readManualNetwork({ ...typed, name: 'n'.repeat(50), symbol: 's'.repeat(12) })
  if (typeof facts === 'string') throw new Error(facts)
  expect(userNetwork(facts, false)).toEqual({
    id: 'custom-777',
    kind: 'evm',
    name: 'n'.repeat(40),
    chainId: 777,
    gasToken: { symbol: 's'.repeat(10), decimals: 18 },
    rpcs: ['https://node.example'],
    explorer: 'https://node.example',
    defaultEnabled: true,
  })
  expect(userNetwork(facts, true).multicall3).toMatch(/^0xcA11bde0/)
})

test('the first node that says what it serves settles the number of an announced network', async () => {
  const asked: string[] = []
  const found = await confirmNetwork({ rpcs: ['', 'silent', 'b', 'c'], chainId: 5 }, 'mine', async (url) => {
    asked.push(url)
    const answer = { b: 6, c: 5 }[url]
    return { url, ok: false, multicall3: false, ...(answer && { reportedChainId: answer }) }
  })
  expect(found).toEqual({ url: 'b', id: 6 })
  expect(asked).toEqual(['mine', 'silent', 'b'])
})
