/*
 * Plays a site against `offerSolana`, with a fake channel that records each call and answers from
 * a table. The site catches the registration, is refused before it connects, then connects and
 * signs. The order matters: the connected account is kept from one step to the next, and the last
 * check compares the whole record of calls.
 */
import { expect, test } from 'vitest'

import type { Channel } from './channel.ts'
import { offerSolana } from './offerSolana.ts'

const ADDRESS = '11111111111111111111111111111112'
/**
 * The bytes 10 to 13 in the expectations come from here: base64 for signed transactions, but
 * base58 for the signature of a sent one.
 */
const ANSWERS: Record<string, unknown> = {
  connect: { publicKey: ADDRESS },
  signTransaction: { transaction: 'Cg==' },
  signAllTransactions: [{ transaction: 'Cw==' }, { transaction: 'DA==' }],
  signAndSendTransaction: { signature: 'E' },
}

type Features = Record<string, Record<string, (...inputs: object[]) => Promise<unknown>>>

test('transactions travel as base64, a batch as one request, and only for the connected account on mainnet', async () => {
  const asked: unknown[] = []
  let features: Features = {}
  // This site is ready before the wallet.
  addEventListener('wallet-standard:register-wallet', (event) =>
    (event as CustomEvent).detail({
      register: (wallet: { features: Features }) => (features = wallet.features),
    }),
  )
  // `push` returns the new length, which is at least 1, so `&&` always goes on to the answer.
  const ask = async (method: string, params: unknown) => asked.push([method, params]) && ANSWERS[method]
  offerSolana({ ask, on: () => () => undefined } as Channel)
  // Cuts the name up to the colon to find the method: 'standard:connect' calls `connect`.
  const use = (feature: string, ...inputs: object[]) =>
    features[feature]?.[feature.replace(/.*:/, '')]?.(...inputs)
  const input = (byte: number) => ({ account: { address: ADDRESS }, transaction: Uint8Array.of(byte) })

  await expect(use('solana:signTransaction', input(1))).rejects.toThrow(/isn't connected/)
  await use('standard:connect')
  await expect(use('solana:signTransaction', { ...input(1), chain: 'solana:devnet' })).rejects.toThrow(
    /devnet/,
  )
  await expect(use('solana:signAndSendTransaction', input(1), input(2))).rejects.toThrow(/one transaction/)

  expect(await use('solana:signTransaction', input(1))).toEqual([{ signedTransaction: Uint8Array.of(10) }])
  expect(await use('solana:signTransaction', input(2), input(3))).toEqual(
    [11, 12].map((byte) => ({ signedTransaction: Uint8Array.of(byte) })),
  )
  expect(await use('solana:signAndSendTransaction', input(4))).toEqual([{ signature: Uint8Array.of(13) }])
  // Entry 0 is the connect call. The three refused uses left no entry, which shows that they
  // failed before anything was asked.
  expect(asked.slice(1)).toEqual([
    ['signTransaction', ['AQ==']],
    ['signAllTransactions', [['Ag==', 'Aw==']]],
    ['signAndSendTransaction', ['BA==']],
  ])
})
