import { encodeFunctionData, erc20Abi, toHex } from 'viem'

import { TransientRouteError } from '#chains/errors.ts'
import { guardedProviderFetch, type ProviderFetch } from '#chains/providerFetch.ts'
import { asUnits } from '#lib/amounts/asUnits.ts'
import { asText } from '#lib/asValue.ts'
import { type Hex, isHex } from '#lib/encoding/hex.ts'
import { fieldAt } from '#swap/core/answerFields.ts'
import {
  allowanceStorageSlot,
  CANDOR_KNOWN_ALLOWANCE_SLOTS,
  CANDOR_SLOT_PROBE_ORDER,
  CANDOR_SLOT_PROBE_VALUE,
} from '#swap/core/candorRouter.ts'

import { readAnswer, requestOf } from './question.ts'

const PROBES_AT_ONCE = 8

/** The slot of each token's allowance mapping, by lower-case address; null where no slot answered. */
export type AllowanceSlots = Map<string, number | null>

export interface Allowance {
  readonly token: Hex
  readonly owner: Hex
  readonly spender: Hex
}

export type StateOverride = Record<Hex, { stateDiff: Record<Hex, Hex> }>

export interface NodeAccess {
  readonly provider: string
  readonly fetch: ProviderFetch
  readonly rpcUrl: string | undefined
  readonly slots: AllowanceSlots
  readonly signal: AbortSignal | undefined
}

/** If need be as though a token had already been approved. */
export class CandorNode {
  private readonly access: NodeAccess

  constructor(access: NodeAccess) {
    this.access = access
  }

  /** The result of an `eth_call`; nothing when it reverts or returns no data. */
  async call(tx: Readonly<Record<string, Hex>>, override?: StateOverride): Promise<Hex | undefined> {
    const { provider, fetch, rpcUrl, signal } = this.access
    if (!rpcUrl) throw new TransientRouteError(provider, 'no-rpc')
    const body = {
      jsonrpc: '2.0',
      id: 1,
      method: 'eth_call',
      params: [tx, 'latest', ...(override ? [override] : [])],
    }
    const response = await guardedProviderFetch(provider, fetch, ...requestOf(rpcUrl, { signal, body }))
    const { result, error } = await readAnswer(provider, response)
    if (isHex(result)) return result === '0x' ? undefined : result
    const message = asText(fieldAt(error, 'message'))
    // A payer who lacks the amount is an answer about the trade, not an outage.
    if (/revert|insufficient (?:funds|balance)/i.test(message)) return undefined
    throw new TransientRouteError(provider, message.slice(0, 60) || 'rpc')
  }

  async allowance({ token, owner, spender }: Allowance, override?: StateOverride): Promise<bigint> {
    const data = encodeFunctionData({ abi: erc20Abi, functionName: 'allowance', args: [owner, spender] })
    return asUnits(await this.call({ to: token, data }, override)) ?? 0n
  }

  /** The override under which the allowance is `amount`; nothing for a token that stores allowances some other way. */
  async allowanceOverride(allowance: Allowance, amount: bigint): Promise<StateOverride | undefined> {
    const { slots } = this.access
    const token = allowance.token.toLowerCase()
    if (!slots.has(token)) slots.set(token, await this.findAllowanceSlot(allowance))
    const slot = slots.get(token) ?? undefined
    return slot === undefined ? undefined : overrideAt(slot, allowance, amount)
  }

  /** Writes a marker into each candidate slot until `allowance()` reads it back. The likeliest slot is tried alone. */
  private async findAllowanceSlot(allowance: Allowance): Promise<number | null> {
    const known = CANDOR_KNOWN_ALLOWANCE_SLOTS.get(allowance.token.toLowerCase())
    const candidates = [...new Set([...(known === undefined ? [] : [known]), ...CANDOR_SLOT_PROBE_ORDER])]
    for (let count = 1; candidates.length > 0; count = PROBES_AT_ONCE) {
      const batch = candidates.splice(0, count)
      const read = await Promise.all(
        batch.map((slot) => this.allowance(allowance, overrideAt(slot, allowance, CANDOR_SLOT_PROBE_VALUE))),
      )
      const found = batch[read.indexOf(CANDOR_SLOT_PROBE_VALUE)]
      if (found !== undefined) return found
    }
    return null
  }
}

function overrideAt(slot: number, { token, owner, spender }: Allowance, amount: bigint): StateOverride {
  return {
    [token]: { stateDiff: { [allowanceStorageSlot(owner, spender, slot)]: toHex(amount, { size: 32 }) } },
  }
}
