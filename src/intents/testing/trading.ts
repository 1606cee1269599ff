import { vi } from 'vitest'

import { phraseWallet } from '#chains/testing/phraseWallet.ts'
import { addressOf } from '#intents/core/addressOf.ts'
import type { SourceRow } from '#intents/core/buildSources.ts'
import type { IntentToken } from '#intents/core/intentTokens.ts'
import { fetchIntentTokens } from '#intents/fetchIntentTokens.ts'
import { intentsLedger } from '#intents/intentsLedger.ts'
import { openOrder, previewTrade, reserveTrade } from '#intents/openOrder.ts'
import { COIN_PAYERS, type Payer } from '#intents/payIntentsDeposit.ts'
import { payOrder } from '#intents/payOrder.ts'
import { parseAmount } from '#lib/amounts/baseUnits.ts'
import type { OnProgress } from '#lib/outcome.ts'

export function found<Value>(value: Value | undefined): Value {
  if (value === undefined) throw new Error('Not found')
  return value
}

// One EVM network for each test: the stored outbox would carry a nonce into the next world.

type PayerOf = (source: { token: IntentToken; row: SourceRow | undefined }) => Payer | undefined

const coinPayer: PayerOf = ({ token }) => COIN_PAYERS[token.kind]

/** A previewed trade of 2 of `from`, as "SOL solana", by a wallet that holds 50. */
export async function trading(from = 'NEAR near', to = 'BTC bitcoin', payerOf: PayerOf = coinPayer) {
  const { world, payer } = await phraseWallet({ with: ['intents'] })
  vi.stubGlobal('fetch', world.fetch)
  world.price('MON', 1)
  world.price('NEAR', 5)
  world.price('BTC', 50_000)
  const { keyring } = payer
  const account = { ...payer.account }
  if (from === 'QTC quantus') account.quantusAddress = (await keyring.quantusAccountInfo(account.id)).address
  const catalogue = await fetchIntentTokens()
  const [origin, destination] = [from, to].map((name) =>
    catalogue.find(({ symbol, chainId }) => `${symbol} ${chainId}` === name),
  ) as [IntentToken, IntentToken]
  const { chainId, chainName, symbol, decimals, contract, kind } = origin
  const refundTo = addressOf(account, kind)
  await world.fund(chainId, refundTo, '50')
  if (contract) await world.fund(chainId, refundTo, '50', symbol)
  const trade = {
    origin,
    destination,
    amountRaw: parseAmount('2', decimals) as bigint,
    refundTo,
    recipient: addressOf(account, destination.kind),
  }
  const row = {
    chainId,
    chainName,
    token: { address: contract ?? 'native', symbol, decimals },
    raw: 0n,
    ui: 50,
    usd: null,
  }
  const ledger = intentsLedger({ ...account, id: crypto.randomUUID() })
  const reviewed = await previewTrade(trade)
  const open = async () => {
    const order = await openOrder(ledger, trade, await reserveTrade(trade, reviewed))
    const fromWallet = found(
      payerOf({ token: origin, row: kind === 'evm' || kind === 'solana' ? row : undefined }),
    )
    const send = (onProgress: OnProgress) => fromWallet({ account, keyring, ...order, onProgress })
    return { order, pay: (how = send) => payOrder(ledger, order, how) }
  }
  const stored = async () => found((await ledger.read())[0])
  return { world, catalogue, origin, ledger, open, stored }
}
