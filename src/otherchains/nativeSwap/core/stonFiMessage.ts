// A swap of TON on STON.fi v2: a `ton_transfer` to the router's proxy-TON wallet, which forwards a `swap` to the router.

import { type Cell, CellBuilder } from '#core/chains/ton/cell.ts'
import { decodeTonAddress } from '#core/chains/ton/tonAddress.ts'

const TON_TRANSFER = 0x01f3835d
const SWAP = 0x6664de2a
/** The DEX's default. Without a referrer nothing is taken. */
const REFERRAL_BPS = 10

/** Travels with the offer and pays for a swap through any kind of pool but weighted stable ones; the rest comes back. */
export const STON_FI_GAS = 339_000_000n

export interface StonFiSwap {
  /** Gets the jetton, any refund and the unused gas. */
  readonly owner: string
  readonly offerNano: bigint
  /** The router's wallet of the jetton that is bought. */
  readonly askWallet: Cell
  readonly minAskRaw: bigint
  readonly deadlineSecs: number
}

export function addressCell(address: string): Cell {
  const { workchain, accountId } = decodeTonAddress(address)
  return new CellBuilder().uint(0b100, 3).int(workchain, 8).bytes(accountId).done()
}

/** The raw form of the plain address that a cell holds. */
export function addressIn({ bits }: Cell): string | undefined {
  if (bits.length !== 267 || bits.slice(0, 11).join('') !== '10000000000') return undefined
  return `0:${BigInt(`0b${bits.slice(11).join('')}`)
    .toString(16)
    .padStart(64, '0')}`
}

export function stonFiSwapBody({ offerNano, askWallet, minAskRaw, deadlineSecs, ...swap }: StonFiSwap): Cell {
  const owner = addressCell(swap.owner)
  // No payload for the receiver, none for a refund, no referrer.
  const terms = new CellBuilder()
    .coins(minAskRaw)
    .inline(owner)
    .coins(0n)
    .bit(false)
    .coins(0n)
    .bit(false)
    .uint(REFERRAL_BPS, 16)
    .uint(0, 2)
  const forwarded = new CellBuilder()
    .uint(SWAP, 32)
    .inline(askWallet)
    .inline(owner)
    .inline(owner)
    .uint(deadlineSecs, 64)
    .ref(terms.done())
  return new CellBuilder()
    .uint(TON_TRANSFER, 32)
    .uint(0, 64)
    .coins(offerNano)
    .inline(owner)
    .bit(true)
    .ref(forwarded.done())
    .done()
}
