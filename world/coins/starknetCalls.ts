const LOW = (1n << 128n) - 1n

export const starknetAddress = (value: string | bigint) => `0x${BigInt(value).toString(16).padStart(64, '0')}`
export const felt = (value: bigint) => `0x${value.toString(16)}`
/** A u256 is two felts, the low half first. */
export const feltsOf = (value: bigint) => [felt(value & LOW), felt(value >> 128n)]
export const u256 = (felts: readonly bigint[], at: number) =>
  (felts[at] ?? 0n) + ((felts[at + 1] ?? 0n) << 128n)

export interface Transfer {
  token: string
  from: string
  to: string
  amount: bigint
}

export interface Call {
  caller: string
  is: (entrypoint: string) => boolean
  calldata: readonly bigint[]
  /** What earlier calls of the same transaction allowed this contract to take. Approvals are not kept beyond it. */
  allowance: (token: string) => bigint
}

/** A model of a contract: the transfers that a call makes, or why it reverts. */
export type Contract = (call: Call) => readonly Transfer[] | string

export interface Contracts {
  isToken: (address: string) => boolean
  models: ReadonlyMap<string, Contract>
  selectorOf: (entrypoint: string) => bigint
}

/** Runs an account's calldata: the number of calls, then receiver, selector, length and data of each. */
export function runCalls(contracts: Contracts, caller: string, data: readonly string[]): Transfer[] | string {
  const [count = 0n, ...rest] = data.map(BigInt)
  const transfers: Transfer[] = []
  const approved = new Map<string, bigint>()
  for (let done = 0n; done < count; done++) {
    const [target = 0n, selector, length = 0n] = rest.splice(0, 3)
    const calldata = rest.splice(0, Number(length))
    const [to, other] = [starknetAddress(target), starknetAddress(calldata[0] ?? 0n)]
    const is = (entrypoint: string) => contracts.selectorOf(entrypoint) === selector
    if (!contracts.isToken(to)) {
      const allowance = (token: string) => approved.get(`${token} ${to}`) ?? 0n
      const made = contracts.models.get(to)?.({ caller, is, calldata, allowance }) ?? `${to} is not deployed`
      if (typeof made === 'string') return made
      transfers.push(...made)
    } else if (is('transfer'))
      transfers.push({ token: to, from: caller, to: other, amount: u256(calldata, 1) })
    else if (is('approve')) approved.set(`${to} ${other}`, u256(calldata, 1))
    else return 'ENTRYPOINT_NOT_FOUND'
  }
  return transfers
}
