/*
 * Moves an ERC-721 and an ERC-1155 token out of a post-quantum account in one batch, brings others
 * in by the collections' safe transfers, and ends with input that must be refused. The steps build
 * on each other: later balances depend on what was minted and sent before.
 */
import 'fake-indexeddb/auto'

import { expect, test } from 'vitest'

import { someone } from '#chains/testing/testWallet.ts'
import { pqWorld } from '#pq/testing/pqWorld.ts'
import { contract } from '#world/contracts/compile.ts'
import { addressFor, place } from '#world/evm/place.ts'
import { FAUCET } from '#world/evm/places.ts'

import { pqNftTransferCall, readPqNftHolding } from './pqNfts.ts'
import { sendPqCalls } from './sendPqCalls.ts'

const { owner, world } = pqWorld()
const [FIGURES, PRINTS] = [addressFor('Figures'), addressFor('Prints')]

test('both kinds of NFT leave the account, and it can receive them', async () => {
  const me = await owner(0, { net: 'ethereum' })
  const engine = await world().evm('ethereum')
  const figures = await place(engine, FIGURES, contract('relics/Figures'))
  const prints = await place(engine, PRINTS, contract('relics/Prints'))
  await figures.write('mint', [me.address])
  await prints.write('mint', [me.address, 7n, 5n])
  // Asks about the same two tokens each time, figure 1 and print 7, whoever the holder is.
  const held = async (who: `0x${string}`) =>
    Promise.all([
      readPqNftHolding(who, FIGURES, 1n, 'ethereum'),
      readPqNftHolding(who, PRINTS, 7n, 'ethereum'),
    ])
  expect(await held(me.address)).toEqual([
    { standard: 'ERC-721', balance: 1n },
    { standard: 'ERC-1155', balance: 5n },
  ])

  const friend = someone()
  const figure = { contract: FIGURES, tokenId: 1n, standard: 'ERC-721' } as const
  const print = { contract: PRINTS, tokenId: 7n, standard: 'ERC-1155' } as const
  // The first call leaves the amount at its default of 1. Of the 5 prints 2 go, which leaves 3.
  const calls = [
    pqNftTransferCall(figure, me.address, friend),
    pqNftTransferCall(print, me.address, friend, 2n),
  ]
  expect(await sendPqCalls({ ...me, net: 'ethereum', calls })).toMatchObject({ is: 'done' })
  expect(await held(friend)).toMatchObject([{ balance: 1n }, { balance: 2n }])

  // Collections ask an account with code whether it can keep what it gets.
  await figures.write('mint', [FAUCET])
  await figures.write('safeTransferFrom', [FAUCET, me.address, 2n])
  await prints.write('mint', [FAUCET, 7n, 1n])
  await prints.write('safeTransferFrom', [FAUCET, me.address, 7n, 1n, '0x'])
  // Figure 1 stays with the friend and the one that came in has id 2, hence 0. Prints are 5 - 2 +
  // 1 = 4.
  expect(await held(me.address)).toMatchObject([{ balance: 0n }, { balance: 4n }])

  expect(() => pqNftTransferCall(figure, me.address, me.address)).toThrow('own address')
  expect(() => pqNftTransferCall(figure, me.address, friend, 2n)).toThrow('one at a time')
  expect(() => pqNftTransferCall(print, me.address, friend, 0n)).toThrow('how many')
  // The friend's address has no code, which is checked before any standard is asked about.
  await expect(readPqNftHolding(me.address, friend, 1n, 'ethereum')).rejects.toThrow('not a contract')
  // `ownerOf` reverts for figure 99, and a collection that declares ERC-721 then counts as none
  // held.
  expect(await readPqNftHolding(me.address, FIGURES, 99n, 'ethereum')).toMatchObject({ balance: 0n })
})
