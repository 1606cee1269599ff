import { base58 } from '@scure/base'

import { createJournal, type Journal, Panic, reasonOf } from '#world/coins/journal.ts'

/** A call's JSON arguments. A method names the fields that it expects. */
type Method<Context> = (args: never, context: Context) => unknown

/** A contract as a model: plain functions over stores of `ledger.store()`. `throw new Panic(…)` undoes the call. */
export interface NearContract {
  views?: Record<string, Method<void>>
  calls?: Record<string, Method<Receipt>>
}

export interface Receipt {
  /** The contract's own account. */
  self: string
  predecessor: string
  /** Yocto, already on the contract's account. */
  deposit: bigint
  /** A cross-contract call. As on NEAR, its failure undoes only its own part, and the caller goes on. */
  call: (
    contract: string,
    method: string,
    args: object,
    deposit?: bigint,
  ) => { value?: unknown; failed?: string }
  /** Sends NEAR from the contract's account. */
  pay: (to: string, yocto: bigint) => void
  log: (text: string) => void
}

export interface Log {
  contract: string
  text: string
}

export interface AccessKey {
  nonce: bigint
  permission: unknown
}

export interface NearLedger extends Journal {
  exists: (account: string) => boolean
  balance: (account: string) => bigint
  /** Adds or takes yocto, and creates the account if need be. */
  credit: (account: string, yocto: bigint) => void
  /** Panics when the sender lacks it or a named receiver doesn't exist. */
  transfer: (from: string, to: string, yocto: bigint) => void
  /** By the text under which nodes list a key. */
  keys: (account: string) => Readonly<Record<string, AccessKey>>
  setKey: (account: string, key: string, value: AccessKey | undefined) => void
  /** Puts a contract on an account, which then exists. Methods join, or replace, those that it has already. */
  deploy: (account: string, contract: NearContract) => void
  contracts: ReadonlyMap<string, NearContract>
  view: (contract: string, method: string, args: object) => unknown
  /** Runs a method as `from`, all or nothing. Set-ups use it to seed contracts. */
  call: (from: string, contract: string, method: string, args: object, deposit?: bigint) => unknown
  /** What contracts have logged since the last look. */
  takeLogs: () => readonly Log[]
  /** Rows of `current_validators`, and the indexer's staking pools by account. */
  validators: object[]
  stakingPools: Map<string, Set<string>>
}

export const FIRST_NONCE = 170_000_000_000_000n

export const isImplicit = (account: string) => /^[0-9a-f]{64}$/.test(account)

export function createNearLedger(): NearLedger {
  const journal = createJournal()
  const balances = journal.store<bigint>()
  const keys = journal.store<Readonly<Record<string, AccessKey>>>()
  const contracts = new Map<string, NearContract>()
  const logs = journal.store<readonly Log[]>()
  const log = (one: Log) => logs.set('', [...(logs.get('') ?? []), one])

  const ledger: NearLedger = {
    ...journal,
    contracts,
    validators: [],
    stakingPools: new Map(),
    exists: (account) => balances.get(account) !== undefined,
    balance: (account) => balances.get(account) ?? 0n,
    credit: (account, yocto) => {
      if (!ledger.exists(account) && isImplicit(account)) {
        const key = `ed25519:${base58.encode(Buffer.from(account, 'hex'))}`
        ledger.setKey(account, key, { nonce: FIRST_NONCE, permission: 'FullAccess' })
      }
      balances.set(account, ledger.balance(account) + yocto)
    },
    transfer: (from, to, yocto) => {
      if (!ledger.exists(to) && !isImplicit(to)) throw new Panic(`Account ${to} doesn't exist`)
      if (ledger.balance(from) < yocto) throw new Panic('Exceeded the account balance')
      ledger.credit(from, -yocto)
      ledger.credit(to, yocto)
    },
    keys: (account) => keys.get(account) ?? {},
    setKey: (account, key, value) => {
      const { [key]: _, ...others } = ledger.keys(account)
      keys.set(account, value ? { ...ledger.keys(account), [key]: value } : others)
    },
    deploy: (account, { views, calls }) => {
      const before = contracts.get(account)
      contracts.set(account, { views: { ...before?.views, ...views }, calls: { ...before?.calls, ...calls } })
      ledger.credit(account, 0n)
    },
    view: (contract, method, args) => methodOf(contracts.get(contract)?.views, method)(args as never),
    call: (from, self, method, args, deposit = 0n) =>
      journal.atomically(() => {
        const run = methodOf(contracts.get(self)?.calls, method)
        ledger.transfer(from, self, deposit)
        return run(args as never, {
          ...receipt(ledger, self, from, deposit),
          log: (text) => log({ contract: self, text }),
        })
      }),
    takeLogs: () => {
      const all = logs.get('') ?? []
      logs.set('', undefined)
      return all
    },
  }
  return ledger
}

function receipt(
  ledger: NearLedger,
  self: string,
  predecessor: string,
  deposit: bigint,
): Omit<Receipt, 'log'> {
  return {
    self,
    predecessor,
    deposit,
    pay: (to, yocto) => ledger.transfer(self, to, yocto),
    call: (...call) => {
      try {
        return { value: ledger.call(self, ...call) }
      } catch (error) {
        return { failed: reasonOf(error) }
      }
    },
  }
}

function methodOf<Found>(methods: Record<string, Found> | undefined, name: string): Found {
  const found = methods && Object.hasOwn(methods, name) ? methods[name] : undefined
  if (!found) throw new Panic('MethodResolveError(MethodNotFound)')
  return found
}
