/*
 * Keeps strategies in memory and prepares the transactions by which a wallet pays into vaults and
 * takes its money out. The wallet sends these itself, so the outcome is learnt from the vaults'
 * events: catchUp matches them to positions and records shares or a withdrawal. A position thus
 * goes from planned to held to withdrawn. Callers should run catchUp before describe, deposit or
 * withdraw, which work from the recorded state.
 */
import {
  encodeFunctionData,
  erc20Abi,
  erc4626Abi,
  parseEventLogs,
  parseUnits,
  type Address,
  type RpcLog,
} from 'viem'

import { tokenAddress } from '#world/evm/tokens.ts'
import type { Ground } from '#world/ground.ts'

import { VAULTS, type Vault } from './vaults.ts'

export interface Strategy {
  id: string
  wallet: Address
  name: string
  /**
   * In whole USDC, unlike the assets of a position, which are in its smallest unit.
   */
  capital_usdc: number
  max_positions: number
  chain_ids: number[]
  /** Empty until a deposit is asked for. */
  positions: Position[]
}

interface Position {
  vault: Vault
  /**
   * Also the mark by which a deposit event finds its position, so it must be paid in exactly.
   */
  assets: bigint
  /** From the deposit on. */
  shares?: bigint
  withdrawn?: true
}

/** Keeps strategies, and learns from the vaults' logs what was paid in and taken out. */
export function createStrategies(ground: Ground) {
  const all: Strategy[] = []
  // The logs are read from the first block each time, so those already handled have to be
  // remembered.
  const seenLogs = new Set<string>()
  const engineOf = ({ network }: Vault) => ground.evm(network).engine()

  async function catchUp(vault: Vault) {
    const filter = { fromBlock: '0x0', address: vault.vaultAddress }
    const logs = await (await engineOf(vault)).ask<RpcLog[]>('eth_getLogs', [filter])
    for (const log of parseEventLogs({ abi: erc4626Abi, eventName: ['Deposit', 'Withdraw'], logs })) {
      if (seenLogs.has(log.transactionHash)) continue
      seenLogs.add(log.transactionHash)
      const owner = log.eventName === 'Deposit' ? log.args.receiver : log.args.owner
      // A deposit belongs to a position without shares that plans the same assets, a withdrawal to
      // one with the same shares. Of several that fit, the newest is taken. Vaults are compared as
      // objects, so positions must hold the entries of VAULTS themselves.
      const position = of(owner)
        .flatMap(({ positions }) => positions)
        .filter((one) => one.vault === vault && !one.withdrawn)
        .findLast(({ assets, shares }) =>
          log.eventName === 'Deposit' ? !shares && assets === log.args.assets : shares === log.args.shares,
        )
      if (position && log.eventName === 'Deposit') position.shares = log.args.shares
      else if (position) position.withdrawn = true
    }
  }
  const of = (wallet: string) => all.filter((one) => one.wallet.toLowerCase() === wallet.toLowerCase())
  // Paid in and not yet taken out.
  const held = ({ positions }: Strategy) => positions.filter(({ shares, withdrawn }) => shares && !withdrawn)

  /** Evenly over the best vaults of the first network where the wallet has the whole sum. */
  async function allocate({ wallet, capital_usdc, max_positions, chain_ids }: Strategy): Promise<Position[]> {
    // 12.5 becomes “12.500000” and then 12_500_000n. toFixed also keeps small numbers out of
    // exponent notation.
    const capital = parseUnits(capital_usdc.toFixed(6), 6)
    // The order of VAULTS decides which network is tried first.
    for (const best of VAULTS.filter(({ chainId }) => chain_ids.includes(chainId))) {
      const usdc = tokenAddress(best.network, 'USDC')
      if ((await (await engineOf(best)).read<bigint>('Token', usdc, 'balanceOf', [wallet])) < capital)
        continue
      const vaults = VAULTS.filter(({ network }) => network === best.network).slice(0, max_positions)
      const count = BigInt(vaults.length)
      // Adding the position before dividing spreads the remainder, so the parts add up to the
      // capital: 10 over 3 vaults gives 3, 3 and 4.
      return vaults.map((vault, at) => ({ vault, assets: (capital + BigInt(at)) / count }))
    }
    return []
  }

  return {
    of,
    catchUp: () => Promise.all(VAULTS.map(catchUp)),
    find: (id: string) => all.find((one) => one.id === id),
    add(fields: Omit<Strategy, 'id' | 'positions'>): Strategy {
      // Strategies are never removed from the list, so its length gives a fresh id.
      const strategy = { ...fields, id: `st_${all.length + 1}`, positions: [] }
      all.push(strategy)
      return strategy
    },
    async describe(strategy: Strategy) {
      const { id, name, capital_usdc, positions } = strategy
      const open = held(strategy)
      let value = 0n
      // Asks each vault what the shares are worth now, so the sum includes what they have earned.
      for (const { vault, shares } of open)
        value += await (
          await engineOf(vault)
        ).read<bigint>('yields/EarnVault', vault.vaultAddress, 'convertToAssets', [shares])
      // Used when nothing is held: closed if something was withdrawn before, pending if not.
      const idle = positions.some(({ withdrawn }) => withdrawn) ? 'closed' : 'pending'
      return {
        id,
        name,
        capital_usdc,
        status: open.length > 0 ? 'active' : idle,
        realized_apy:
          open.length > 0 ? open.reduce((sum, { vault }) => sum + vault.apy, 0) / open.length : null,
        total_value_usdc: open.length > 0 ? String(value) : null,
      }
    },
    async deposit(strategy: Strategy) {
      // The split is made once and kept. Asking again gives the same amounts, which the deposit
      // events have to match. An empty result is tried anew next time.
      if (strategy.positions.length === 0) strategy.positions = await allocate(strategy)
      // Positions already paid in are left out, so a deposit that stopped halfway can be finished.
      const due = strategy.positions.filter(({ shares }) => !shares)
      // The approvals have to go first, as a vault fetches the USDC from the wallet during the
      // deposit.
      return {
        approvalsNeeded: due.map(({ vault: { network, chainId, vaultAddress }, assets }) => ({
          chainId,
          to: tokenAddress(network, 'USDC'),
          data: encodeFunctionData({ abi: erc20Abi, functionName: 'approve', args: [vaultAddress, assets] }),
        })),
        transactions: due.map(({ vault, assets }) => ({
          chainId: vault.chainId,
          to: vault.vaultAddress,
          data: encodeFunctionData({
            abi: erc4626Abi,
            functionName: 'deposit',
            args: [assets, strategy.wallet],
          }),
          value: '0',
        })),
      }
    },
    withdraw(strategy: Strategy) {
      const { wallet } = strategy
      // Redeems all shares of a position, with the wallet as both receiver and owner.
      const transactions = held(strategy).map(({ vault, shares = 0n }) => ({
        chainId: vault.chainId,
        to: vault.vaultAddress,
        data: encodeFunctionData({ abi: erc4626Abi, functionName: 'redeem', args: [shares, wallet, wallet] }),
      }))
      return transactions.length > 0 ? { transactions } : { fallback: 'delete' }
    },
  }
}
