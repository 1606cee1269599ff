/*
 * Deploys a NEP-141 token as plain functions over one store of balances, and returns a handle to
 * the same token for code outside the contract. An account is registered exactly when the store
 * holds a balance for it, zero included. Both transfer methods go through `transfer`, which checks
 * the request, moves the balances with `change` and logs. A panic at any step makes the ledger
 * undo the whole call, so no step cleans up after itself. `mint` and `burn` on the handle need no
 * receipt and log nothing.
 */
import { Panic } from '#world/coins/journal.ts'
import type { NearLedger, Receipt } from './ledger.ts'

export interface TokenFacts {
  symbol: string
  name: string
  decimals: number
  icon?: string
  storageMinimum?: bigint
  /** It was deployed before there were events, and logs a sentence. */
  isOlder?: boolean
  /** What a transfer loses on its way. */
  tax?: (from: string, to: string, amount: bigint) => bigint
}

export interface FungibleToken extends TokenFacts {
  id: string
  /** Undefined for an account that is not registered. */
  balance: (account: string) => bigint | undefined
  /** Registers the account too. */
  mint: (account: string, amount: bigint) => void
  burn: (account: string, amount: bigint) => void
}

interface Transfer {
  receiver_id: string
  amount: string
  msg?: string
}

const STORAGE_MINIMUM = 1_250_000_000_000_000_000_000n

/** Deploys a token as the standard library makes it: NEP-141 transfers, NEP-145 storage, NEP-148 metadata. */
export function deployFungibleToken(ledger: NearLedger, id: string, facts: TokenFacts): FungibleToken {
  const { symbol, name, decimals, icon = null, storageMinimum = STORAGE_MINIMUM, tax, isOlder } = facts
  const balances = ledger.store<bigint>()
  const minimum = String(storageMinimum)

  // Compares with undefined because a registered account may hold 0n, which is falsy. `by` is
  // negative when tokens leave.
  const change = (account: string, by: bigint) => {
    const balance = balances.get(account)
    if (balance === undefined) throw new Panic(`The account ${account} is not registered`)
    if (balance + by < 0n) throw new Panic("The account doesn't have enough balance")
    balances.set(account, balance + by)
  }
  const told = (amount: bigint, from: string, to: string) => {
    const data = [{ old_owner_id: from, new_owner_id: to, amount: String(amount) }]
    const event = { standard: 'nep141', version: '1.0.0', event: 'ft_transfer', data }
    return isOlder ? `Transfer ${amount} from ${from} to ${to}` : `EVENT_JSON:${JSON.stringify(event)}`
  }
  /** Gives what arrived. */
  const transfer = ({ receiver_id: to, amount }: Transfer, { predecessor: from, deposit, log }: Receipt) => {
    // The yocto is not paid back: it stays on the contract's account.
    if (deposit !== 1n) throw new Panic('Requires attached deposit of exactly 1 yoctoNEAR')
    if (from === to) throw new Panic('Sender and receiver should be different')
    // BigInt would read an empty text as 0n, and '-5' would pull tokens from the receiver.
    if (!/^[1-9]\d*$/.test(amount)) throw new Panic('The amount should be a positive number')
    // The sender loses the full amount and the receiver gains the rest: of 1000 with a tax of 10,
    // 990 arrives, and 990 is what the log tells.
    const arrived = BigInt(amount) - (tax?.(from, to, BigInt(amount)) ?? 0n)
    change(from, -BigInt(amount))
    change(to, arrived)
    log(told(arrived, from, to))
    return arrived
  }
  const storageOf = (account: string) =>
    balances.get(account) === undefined ? null : { total: minimum, available: '0' }

  ledger.deploy(id, {
    views: {
      ft_metadata: () => ({ spec: 'ft-1.0.0', name, symbol, decimals, icon }),
      ft_balance_of: ({ account_id }: { account_id: string }) => String(balances.get(account_id) ?? 0n),
      // Summed afresh from the balances, so mints, burns and taxes need no separate count.
      ft_total_supply: () => String(balances.entries().reduce((sum, [, balance]) => sum + balance, 0n)),
      storage_balance_bounds: () => ({ min: minimum, max: minimum }),
      storage_balance_of: ({ account_id }: { account_id: string }) => storageOf(account_id),
    },
    calls: {
      storage_deposit: ({ account_id }: { account_id?: string }, { predecessor, deposit, pay }) => {
        const account = account_id ?? predecessor
        // A registered account gets its whole deposit back. For a new one, 2e21 yocto against the
        // default minimum of 1.25e21 sends 0.75e21 back to the payer.
        const kept = storageOf(account) ? 0n : storageMinimum
        if (deposit < kept) throw new Panic('The attached deposit is less than the minimum storage balance')
        // Keeps a balance that is there already, so registering twice does not empty an account.
        balances.set(account, balances.get(account) ?? 0n)
        pay(predecessor, deposit - kept)
        return storageOf(account)
      },
      ft_transfer: (args: Transfer, receipt) => void transfer(args, receipt),
      // The receiver's `ft_on_transfer` returns what it did not use; when it panics, all goes back.
      ft_transfer_call: (args: Transfer, receipt) => {
        const { receiver_id: to, msg = '' } = args
        const arrived = transfer(args, receipt)
        const arrival = { sender_id: receipt.predecessor, amount: String(arrived), msg }
        // `value` is missing both when the receiver fails and when it returns nothing; either way
        // the refund starts from all that arrived.
        const { value = arrived } = receipt.call(to, 'ft_on_transfer', arrival)
        // The smallest of three: what the receiver gave back, what arrived, and what it still
        // holds. If 100 arrived and it returns "30", 30 goes back and the untaxed result is "70";
        // had it kept only 20, the refund would be 20.
        const refund = [BigInt(String(value)), arrived, balances.get(to) ?? 0n].reduce((a, b) =>
          a < b ? a : b,
        )
        change(to, -refund)
        change(receipt.predecessor, refund)
        if (refund > 0n) receipt.log(told(refund, to, receipt.predecessor))
        return String(BigInt(args.amount) - refund)
      },
    },
  })
  return {
    ...facts,
    id,
    balance: balances.get,
    mint: (account, amount) => balances.set(account, (balances.get(account) ?? 0n) + amount),
    burn: (account, amount) => change(account, -amount),
  }
}
