/*
 * Builds one chain per coin, joining the ledger with the explorers that answer from it. The ledger
 * and its modules are loaded on the first request, funding or mining, and all later calls share
 * that one instance. Looking up transactions never starts it: before that there is nothing to
 * find, so those methods give empty results.
 */
import { formatUnits, parseUnits } from 'viem'

import type { Chain } from '#world/chain.ts'
import type { Clock } from '#world/clock.ts'
import type { Asked, Service } from '#world/service.ts'
import { addressOf, COINS, scriptOf, type Coin } from './coin.ts'
import type { Output } from './decode.ts'

/** The coins of Bitcoin's family, by id. The library that reads their transactions is loaded when somebody asks. */
export function utxoChains(clock: Clock): (readonly [string, Chain])[] {
  return Object.values(COINS).map((coin) => [coin.id, utxoChain(clock, coin)] as const)
}

async function start(clock: Clock, coin: Coin) {
  const [{ createUtxoLedger }, { esplora }, { blockbook }, { blockchair }] = await Promise.all([
    import('./ledger.ts'),
    import('./esplora.ts'),
    import('./blockbook.ts'),
    import('./blockchair.ts'),
  ])
  const ledger = createUtxoLedger(clock, coin)
  // Keyed by the coin's id, not by its key in COINS, which differ for testnet4. Coins without an
  // entry give undefined for paths below /api.
  const own: Partial<Record<string, Service>> = {
    bitcoin: esplora(ledger),
    'bitcoin-testnet4': esplora(ledger),
    zcash: blockbook(ledger),
  }
  const shared = blockchair(ledger)
  const answer = (asked: Asked) => (asked.path.startsWith('/api') ? own[coin.id]?.(asked) : shared(asked))
  return { ledger, answer }
}

function utxoChain(clock: Clock, coin: Coin): Chain {
  // Holds the promise rather than its result, so that calls arriving while the modules still load
  // share one ledger instead of creating a second.
  let started: ReturnType<typeof start> | undefined
  const running = () => (started ??= start(clock, coin))
  const sum = (list: readonly Output[]) => list.reduce((total, { value }) => total + value, 0n)
  const show = (amount: bigint) => `${formatUnits(amount, 8)} ${coin.symbol}`
  return {
    title: coin.title,
    symbol: coin.symbol,
    answer: async (asked) => (await running()).answer(asked),
    fund: async (address, amount, token = coin.symbol) => {
      // Address and token are checked before the ledger is started, so a bad request throws
      // without loading anything.
      const script = scriptOf(coin, address)
      if (script === undefined) throw new Error(`This is no ${coin.title} address.`)
      if (token !== coin.symbol) throw new Error(`${coin.title} has no ${token} here.`)
      // Amounts have 8 decimals: '0.5' becomes 50000000n.
      return (await running()).ledger.pay(script, parseUnits(amount, 8))
    },
    transaction: async (id) => {
      // Waits for a start already under way but doesn't cause one.
      const found = (await started)?.ledger.known.find(({ txid }) => txid === id)
      if (!found) return undefined
      const paid = found.outputs.map(
        (one) => [`${show(one.value)} to`, addressOf(coin, one.script) ?? one.script] as const,
      )
      // The fee is what the inputs held less what the outputs pay. A transaction without inputs
      // would come out negative that way, so it shows zero.
      return {
        failed: false,
        facts: {
          Transaction: id,
          ...Object.fromEntries(paid),
          Fee: found.inputs.length > 0 ? show(sum(found.inputs) - sum(found.outputs)) : show(0n),
          Block: String(found.height ?? 'not yet'),
          Time: new Date(found.atMs).toUTCString(),
        },
      }
    },
    transactionsOf: async (address) => {
      const script = scriptOf(coin, address)
      const ledger = (await started)?.ledger
      return script === undefined || !ledger ? [] : ledger.of(script).map(({ txid }) => txid)
    },
    // Lists each output paid to the address, change included, and takes nothing off for what was
    // spent later. An invalid address has no script and so matches none.
    received: async (address) =>
      ((await started)?.ledger.known ?? [])
        .flatMap(({ outputs }) => outputs)
        .filter(({ script }) => script === scriptOf(coin, address))
        .map(({ value }) => ({ amount: value })),
    mining: async (on) => (await running()).ledger.mining(on),
    mine: async (blocks) => (await running()).ledger.mine(blocks),
  }
}
