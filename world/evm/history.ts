import { getAddress, type Address, type Hex } from 'viem'

import type { Engine } from './engine.ts'

const TRANSFER = '0xddf252ad1be2c89b69c2b068fc378daa952ba7f163c4a11628f55a4df523b3ef'
const AT_ONCE = 500

export interface EvmTransaction {
  hash: Hex
  block: number
  atMs: number
  from: Address
  /** The new contract when there was no receiver. */
  to: Address
  value: bigint
  input: Hex
  failed: boolean
  feeWei: bigint
}

export interface TokenTransfer {
  hash: Hex
  atMs: number
  token: TokenFacts
  from: Address
  to: Address
  amount: bigint
}

export interface Payout {
  hash: Hex
  atMs: number
  from: Address
  to: Address
  value: bigint
}

export interface TokenFacts {
  address: Address
  name: string
  symbol: string
  decimals: number
}

/** What an explorer knows of a chain. Lists are newest first; addresses are compared without regard to case. */
export interface EvmHistory {
  find: (hash: string) => Promise<EvmTransaction | undefined>
  /** The tokens that a transaction moved. */
  moved: (hash: string) => Promise<readonly TokenTransfer[]>
  transactions: (address: string) => Promise<readonly EvmTransaction[]>
  transfers: (address: string) => Promise<readonly TokenTransfer[]>
  /** The coins that contracts have paid to the address, or from it. */
  payouts: (address: string) => Promise<readonly Payout[]>
  holdings: (address: string) => Promise<readonly { token: TokenFacts; raw: bigint }[]>
}

interface Block {
  number: Hex
  timestamp: Hex
  transactions: { hash: Hex; from: Address; to: Address | null; value: Hex; input: Hex }[]
}

interface Receipt {
  transactionHash: Hex
  status: Hex
  contractAddress: Address | null
  gasUsed: Hex
  effectiveGasPrice: Hex
  logs: { address: Address; topics: Hex[]; data: Hex }[]
}

type Moved = Omit<TokenTransfer, 'token'> & { contract: Address }

/** Reads every block of a chain once, and what is new whenever somebody asks. */
export function createHistory({ ask, many, read }: Engine): EvmHistory {
  const transactions: EvmTransaction[] = []
  const moved: Moved[] = []
  const tokens = new Map<Address, Promise<TokenFacts>>()
  let known = 0
  let reading = Promise.resolve()

  const readOn = async () => {
    const last = Number(await ask<Hex>('eth_blockNumber'))
    while (known < last) {
      const count = Math.min(AT_ONCE, last - known)
      const numbers = Array.from({ length: count }, (_, index) => `0x${(known + 1 + index).toString(16)}`)
      const blocks = (await many(
        numbers.map((number) => ['eth_getBlockByNumber', [number, true]]),
      )) as Block[]
      for (const block of blocks) if (block.transactions.length > 0) await take(block)
      known += count
    }
  }
  const take = async (block: Block) => {
    const receipts = await ask<Receipt[]>('eth_getBlockReceipts', [block.number])
    const atMs = Number(block.timestamp) * 1_000
    for (const { hash, from, to, value, input } of block.transactions) {
      const receipt = receipts.find((one) => one.transactionHash === hash)
      if (!receipt) continue
      transactions.unshift({
        hash,
        block: Number(block.number),
        atMs,
        from: getAddress(from),
        to: getAddress(to ?? receipt.contractAddress ?? from),
        value: BigInt(value),
        input,
        failed: receipt.status !== '0x1',
        feeWei: BigInt(receipt.gasUsed) * BigInt(receipt.effectiveGasPrice),
      })
      for (const { address, topics, data } of receipt.logs) {
        const [kind, sender, receiver, id] = topics
        if (kind !== TRANSFER || !sender || !receiver || id !== undefined) continue
        const party = (topic: Hex) => getAddress(`0x${topic.slice(-40)}`)
        moved.unshift({
          hash,
          atMs,
          contract: getAddress(address),
          from: party(sender),
          to: party(receiver),
          amount: BigInt(data),
        })
      }
    }
  }
  const upToDate = () => (reading = reading.then(readOn, readOn))

  const facts = (address: Address): Promise<TokenFacts> => {
    const found = tokens.get(address) ?? readFacts(address)
    tokens.set(address, found)
    return found
  }
  const readFacts = async (address: Address): Promise<TokenFacts> => {
    const [name, symbol, decimals] = await Promise.all([
      read<string>('Token', address, 'name'),
      read<string>('Token', address, 'symbol'),
      read<number>('Token', address, 'decimals'),
    ])
    return { address, name, symbol, decimals }
  }
  const movedBy = async (address: string) => {
    await upToDate()
    return moved.filter(({ from, to }) => same(from, address) || same(to, address))
  }
  const named = (list: readonly Moved[]): Promise<TokenTransfer[]> =>
    Promise.all(list.map(async ({ contract, ...rest }) => ({ ...rest, token: await facts(contract) })))

  return {
    find: async (hash) => {
      await upToDate()
      return transactions.find((one) => one.hash === hash.toLowerCase())
    },
    transactions: async (address) => {
      await upToDate()
      return transactions.filter(({ from, to }) => same(from, address) || same(to, address))
    },
    moved: async (hash) => {
      await upToDate()
      return named(moved.filter((one) => one.hash === hash.toLowerCase()))
    },
    transfers: async (address) => named(await movedBy(address)),
    payouts: async (address) => {
      await upToDate()
      // Whom a contract pays has called it, or is named in the call.
      const isNamed = ({ from, input }: EvmTransaction) =>
        same(from, address) || input.includes(address.slice(2).toLowerCase())
      const calls = transactions.filter((one) => one.input !== '0x' && !one.failed && isNamed(one))
      if (calls.length === 0) return []
      const traces = (await many(calls.map(({ hash }) => ['ots_getInternalOperations', [hash]]))) as Record<
        'from' | 'to' | 'value',
        Hex
      >[][]
      return calls.flatMap((call, at) =>
        (traces[at] ?? [])
          .filter(({ from, to }) => same(from, address) || same(to, address))
          .filter(({ from, to }) => !(same(from, call.from) && same(to, call.to)))
          .map(({ from, to, value }) => ({
            hash: call.hash,
            atMs: call.atMs,
            from: getAddress(from),
            to: getAddress(to),
            value: BigInt(value),
          })),
      )
    },
    holdings: async (address) => {
      const contracts = [...new Set((await movedBy(address)).map(({ contract }) => contract))]
      const held = await Promise.all(
        contracts.map(async (contract) => ({
          token: await facts(contract),
          raw: await read<bigint>('Token', contract, 'balanceOf', [address]),
        })),
      )
      return held.filter(({ raw }) => raw > 0n)
    },
  }
}

const same = (one: string, other: string) => one.toLowerCase() === other.toLowerCase()
