// Swaps on real contracts, cut at each of their transactions. `RUNS=50000 npx vitest run cutRoutes` makes a thousand.

import 'fake-indexeddb/auto'

import { type Hex, keccak256, parseTransaction, recoverTransactionAddress } from 'viem'
import { afterAll, beforeAll, expect, test, vi } from 'vitest'

import { activeChain } from '#chains/activeChain.ts'
import { lookupTxStatus } from '#chains/evm/broadcastOutcome.ts'
import { lookAtPayment } from '#chains/lookAtPayment.ts'
import { type Payment, readPayments } from '#chains/payments.ts'
import { RUNS, RUNS_TIMEOUT_MS } from '#chains/testing/seededRuns.ts'
import { FEE_RECIPIENT_EVM } from '#core/chains/fees.ts'
import type { Outcome } from '#lib/outcome.ts'
import { randomOf } from '#lib/randomOf.ts'
import type { RouteQuote } from '#swap/core/route.ts'
import { executeQuoteResilient } from '#swap/execute/executeQuote.ts'
import { balanceOf, fetchFrom, providerQuote, walletWith } from '#swap/testing/inWorld.ts'
import { trade } from '#swap/testing/trades.ts'
import { createWorld, type World } from '#world/world.ts'

const STEPS = ['approval', 'swap', 'fee'] as const
const CUTS = [
  'never arrives',
  'arrives late',
  'answer is lost',
  'refused',
  'refused and published later',
  'reverts',
  'reload before the broadcast',
  'reload after the broadcast',
] as const
type Step = (typeof STEPS)[number]
type Cut = (typeof CUTS)[number]

/** What the screen or the pending strip may say when the swap has landed, and when it hasn't. */
const SWAPPED = ['done']
const NOT_SWAPPED = ['unsent', 'reverted', 'unsure', 'nothing', 'unknown']

const AMOUNT = 1_000_000n
const FEE = 4_000n
const AT_ONCE = 12

type Offer = (signed: Hex, deliver: () => Promise<Response>) => Promise<Response>
/** What becomes of the broadcasts of a sender. */
const offers = new Map<string, Offer>()

let world: World
beforeAll(async () => {
  world = await createWorld({ with: ['routes'] })
  fetchFrom({
    fetch: async (url, init) => {
      const signed = /"eth_sendRawTransaction".*"(0x\w+)"/.exec(
        typeof init?.body === 'string' ? init.body : '',
      )?.[1]
      if (!signed) return world.fetch(url, init)
      // Whatever is delivered is in a block before anybody looks.
      const deliver = async () => {
        const answer = await world.fetch(url, { ...init, signal: null })
        const status = async () =>
          (await lookupTxStatus(activeChain('monad'), keccak256(signed as Hex))).status
        await vi.waitUntil(async () => (await status()) !== 'pending', { timeout: 60_000 })
        return answer
      }
      const sender = await recoverTransactionAddress({ serializedTransaction: signed as `0x02${string}` })
      return offers.get(sender)?.(signed as Hex, deliver) ?? deliver()
    },
  })
})
afterAll(() => {
  vi.unstubAllGlobals()
  world.close()
})

function stepOf(data = ''): Step {
  return data.startsWith('0x095ea7b3') ? 'approval' : data.startsWith('0xa9059cbb') ? 'fee' : 'swap'
}

const lost = () => Promise.reject(new TypeError('Failed to fetch'))
const refusal = async () =>
  Response.json({ id: 1, error: { code: -32000, message: 'transaction underpriced' } })

/** Somebody who holds three times the amount, and who tries once more when told that nothing was swapped. */
async function run(seed: number): Promise<{ fees: bigint; said: string }> {
  const random = randomOf(seed)
  const [step, cut] = [STEPS[seed % STEPS.length] as Step, CUTS[seed % CUTS.length] as Cut]
  const about = `seed ${seed}: ${step}, ${cut}`
  const wallet = await walletWith(world, '3 USDC monad')
  const request = { ...trade('1 USDC monad', 'MON', wallet.owner), slippageBps: 300 }
  // Monorail's route is the one with a fee transfer of its own.
  const others = random() < 0.5 ? ['lifi', 'relay'] : ['relay', 'openocean']
  const providers = step === 'fee' || random() < 0.5 ? ['monorail', ...others] : [...others, 'monorail']
  const candidates = await Promise.all(providers.map((id) => providerQuote(world, id, request)))
  const spent = async () =>
    3n * AMOUNT - (await balanceOf(world, 'monad', request.fromAddress, request.fromToken))

  let victim = ''
  /** What home tells when the page goes: nothing of a mere approval or fee. */
  let atReload: readonly Payment[] | undefined
  let publish: (() => Promise<unknown>) | undefined
  const signEvmTransaction: typeof wallet.keyring.signEvmTransaction = async (account, transaction) => {
    if (atReload) throw new Error('Wallet is locked')
    const isHit = victim === '' && stepOf(transaction.data) === step
    const starved = isHit && cut === 'reverts' && { gas: step === 'swap' ? 45_000n : 24_000n }
    const signed = await wallet.keyring.signEvmTransaction(account, { ...transaction, ...starved })
    if (isHit) victim = signed
    return signed
  }
  offers.set(request.fromAddress, async (signed, deliver) => {
    if (signed !== victim || cut === 'reverts') return deliver()
    if (cut === 'arrives late' || cut === 'refused and published later') publish = deliver
    if (cut.startsWith('reload'))
      atReload ??= (await readPayments()).filter(
        ({ payer, unlisted }) => payer === request.fromAddress && !unlisted,
      )
    if (cut === 'answer is lost' || cut === 'reload after the broadcast') await deliver()
    return cut.startsWith('refused') ? refusal() : lost()
  })
  const execute = (selected: RouteQuote) =>
    executeQuoteResilient(
      { selected, candidates },
      {
        account: wallet.account,
        keyring: { ...wallet.keyring, signEvmTransaction },
        request,
        timeoutMs: 1500,
      },
    )

  let outcome: Outcome = await execute(candidates[0] as RouteQuote)
  await publish?.()
  if (outcome.is === 'unsure') outcome = (await outcome.checkStatus()) ?? outcome
  const listed = atReload?.[0]
  const found = listed ? (await lookAtPayment(listed, wallet.chain)).is : 'nothing'
  const said = atReload ? found : outcome.is
  const hasSwapped = (await spent()) >= AMOUNT - FEE
  // Only a node that refuses a transaction and then publishes it can make "nothing was swapped" untrue.
  const mayBeWrong = cut === 'refused and published later' && step === 'swap'
  expect(mayBeWrong ? [said] : hasSwapped ? SWAPPED : NOT_SWAPPED, about).toContain(said)
  if (!atReload && (said === 'unsent' || said === 'reverted')) await execute(candidates[1] as RouteQuote)
  expect(await spent(), about).toBeLessThanOrEqual(AMOUNT)
  const feeTransfers = wallet.signed.map(parseTransaction).filter(({ data }) => stepOf(data) === 'fee')
  expect(feeTransfers.length, about).toBeLessThanOrEqual(1)
  return { fees: (await spent()) > 0n ? FEE : 0n, said }
}

test(
  'wherever a route is cut, the input and the fee are paid at most once, and the person is told the truth',
  async () => {
    const token = trade('1 USDC monad', 'MON').fromToken
    const before = await balanceOf(world, 'monad', FEE_RECIPIENT_EVM, token)
    const ends = []
    const seeds = Math.max(STEPS.length * CUTS.length, RUNS / 50)
    for (let first = 0; first < seeds; first += AT_ONCE)
      ends.push(...(await Promise.all(Array.from({ length: AT_ONCE }, (_, at) => run(first + at)))))

    const taken = (await balanceOf(world, 'monad', FEE_RECIPIENT_EVM, token)) - before
    expect(taken).toBeLessThanOrEqual(ends.reduce((sum, { fees }) => sum + fees, 0n))
    expect(ends.map(({ said }) => said)).toEqual(
      expect.arrayContaining(['done', 'unsent', 'unsure', 'nothing', 'unknown']),
    )
  },
  RUNS_TIMEOUT_MS,
)
