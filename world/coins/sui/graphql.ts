import { verifyTransactionSignature } from '@mysten/sui/verify'
import { normalizeStructTag, normalizeSuiAddress } from '@mysten/sui/utils'
import { buildSchema, graphql } from 'graphql'

import type { Book } from '#world/coins/book.ts'
import { GAS_PRICE, note, run, SUI, type Coins, type Effects } from './ledger.ts'

/** The part of the service's schema that wallets use; a field that it doesn't have is refused as there. */
const SCHEMA = buildSchema(`
scalar JSON
scalar BigInt
scalar Base64
scalar SuiAddress
scalar UInt53
type Query {
  chainIdentifier: String!
  epoch(epochId: UInt53): Epoch
  address(address: SuiAddress!): Address!
  coinMetadata(coinType: String!): CoinMetadata
  transactionEffects(digest: String!): TransactionEffects
  simulateTransaction(transaction: JSON!, checksEnabled: Boolean): SimulationResult!
}
type Mutation { executeTransaction(transactionDataBcs: Base64!, signatures: [Base64!]!): ExecutionResult! }
type Epoch { epochId: UInt53! referenceGasPrice: BigInt }
type Address {
  address: SuiAddress!
  balance(coinType: String!): Balance
  balances(first: Int, after: String): BalanceConnection
  objects(first: Int, after: String, filter: ObjectFilter): MoveObjectConnection
}
type MoveType { repr: String! }
type Balance { coinType: MoveType totalBalance: BigInt }
type PageInfo { hasNextPage: Boolean! endCursor: String }
type BalanceConnection { nodes: [Balance!]! pageInfo: PageInfo! }
input ObjectFilter { type: String owner: SuiAddress }
type MoveObjectConnection { nodes: [MoveObject!]! pageInfo: PageInfo! }
type MoveObject { address: SuiAddress! version: UInt53 digest: String contents: MoveValue }
type MoveValue { json: JSON }
type CoinMetadata { symbol: String name: String decimals: Int iconUrl: String }
type SimulationResult { effects: TransactionEffects }
type ExecutionResult { effects: TransactionEffects }
enum ExecutionStatus { SUCCESS FAILURE }
type ExecutionError { message: String! }
type Transaction { digest: String! }
type TransactionEffects {
  digest: String!
  status: ExecutionStatus
  transaction: Transaction
  executionError: ExecutionError
  balanceChangesJson: JSON
}
`)

export interface Token {
  asset: string
  decimals: number
  symbol: string
  name: string
}

export function suiQueries(coins: Coins, book: Book, tokens: readonly Token[]) {
  const same = (one: string, other: string) => normalizeStructTag(one) === normalizeStructTag(other)
  const page = <T>(nodes: readonly T[], first = 50) => ({
    nodes: nodes.slice(0, first),
    pageInfo: { hasNextPage: nodes.length > first, endCursor: null },
  })
  const balance = (owner: string, type: string) => ({
    coinType: { repr: type },
    totalBalance: [...coins.values()]
      .filter((one) => one.owner === owner && same(one.type, type))
      .reduce((sum, one) => sum + one.balance, 0n)
      .toString(),
  })
  const changes = new Map<string, Effects['changes']>()
  const told = ({ digest, error, ...effects }: Pick<Effects, 'digest' | 'error' | 'changes'>) => ({
    effects: {
      digest,
      transaction: { digest },
      status: error === undefined ? 'SUCCESS' : 'FAILURE',
      executionError: error === undefined ? null : { message: error },
      balanceChangesJson: effects.changes,
    },
  })
  const attempt = async (boxed: string): Promise<Effects> => {
    const effects = await run(coins, new Uint8Array(Buffer.from(boxed, 'base64')), book.pool)
    if (!effects) throw new Error('The local Sui knows only payments of coins.')
    return effects
  }

  const root = {
    chainIdentifier: '35834a8a',
    epoch: { epochId: 950, referenceGasPrice: GAS_PRICE.toString() },
    address: ({ address }: { address: string }) => {
      const owner = normalizeSuiAddress(address)
      const own = [...coins.values()].filter((one) => one.owner === owner)
      return {
        address: owner,
        balance: ({ coinType }: { coinType: string }) => balance(owner, coinType),
        balances: ({ first }: { first?: number }) =>
          page(
            [...new Set(own.map(({ type }) => type))].map((type) => balance(owner, type)),
            first,
          ),
        objects: ({ first, filter }: { first?: number; filter?: { type?: string } }) => {
          const wanted = /^0x0*2::coin::Coin<(.+)>$/.exec(filter?.type ?? '')?.[1]
          const found = own.filter(({ type }) => wanted === undefined || same(type, wanted))
          return page(
            found.map(({ id, version, digest, balance: held }) => ({
              address: id,
              version: Number(version),
              digest,
              contents: { json: { id, balance: held.toString() } },
            })),
            first,
          )
        },
      }
    },
    coinMetadata: ({ coinType }: { coinType: string }) => {
      if (same(coinType, SUI)) return { symbol: 'SUI', name: 'Sui', decimals: 9 }
      return tokens.find(({ asset }) => same(asset, coinType)) ?? null
    },
    transactionEffects: ({ digest }: { digest: string }) => {
      const found = book.find(digest)
      return found
        ? told({ digest, changes: changes.get(digest) ?? [], ...(found.failed && { error: found.failed }) })
            .effects
        : null
    },
    simulateTransaction: async ({ transaction }: { transaction: { bcs: { value: string } } }) =>
      told(await attempt(transaction.bcs.value)),
    executeTransaction: async (sent: { transactionDataBcs: string; signatures: [string] }) => {
      const effects = await attempt(sent.transactionDataBcs)
      const bytes = new Uint8Array(Buffer.from(sent.transactionDataBcs, 'base64'))
      await verifyTransactionSignature(bytes, sent.signatures[0], { address: effects.sender }).catch(() => {
        throw new Error('Invalid user signature: Signature is not valid for the sender')
      })
      changes.set(effects.digest, effects.changes)
      book.take(() => {
        coins.clear()
        for (const [id, coin] of effects.after) coins.set(id, coin)
        note(book, effects)
      })
      if (!book.find(effects.digest)) throw new Error('Transaction execution timed out')
      return told(effects)
    },
  }

  return async (body: string): Promise<Response> => {
    const { query, variables } = JSON.parse(body) as { query: string; variables?: Record<string, unknown> }
    return Response.json(
      await graphql({ schema: SCHEMA, source: query, rootValue: root, variableValues: variables ?? null }),
    )
  }
}
