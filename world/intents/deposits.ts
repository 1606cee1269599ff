/*
 * Makes a place to pay for an order and later reads how much has arrived there. The order keeps
 * what `newDepositPlace` returned and gives it back to `depositedAt`, so address, memo and owner
 * must stay together. Amounts are bigints in the asset's smallest unit, taken from a balance on
 * EVM chains and Solana and from summed payments elsewhere.
 */
import { randomBytes, randomInt } from 'node:crypto'

import { base58 } from '@scure/base'
import type { Address as SolanaAddress } from '@solana/kit'
import { type Address, getAddress, toHex } from 'viem'

import { toSs58 } from '#lib/encoding/ss58.ts'
import { addressOf, COINS, toKey } from '#world/coins/utxo/coin.ts'
import type { Chain } from '#world/chain.ts'
import type { Ground } from '#world/ground.ts'
import type { Asset } from '#world/routes/assets.ts'
import { readToken } from '#world/solana/accounts.ts'
import { tokenAccountOf } from '#world/solana/addresses.ts'

export interface DepositPlace {
  address: string
  memo?: string
  /** The address as the chain's ledger writes it, if another. */
  owner?: string
}

/** All Stellar orders share one account and differ by their memo. */
const STELLAR_ACCOUNT = Buffer.alloc(32, 7)

/** A place that nobody has paid yet, and whose key nobody has. */
export async function newDepositPlace(ground: Ground, network: string): Promise<DepositPlace> {
  // Two digits a byte: `hex(20)` is 40 characters long.
  const hex = (length: number) => randomBytes(length).toString('hex')
  const utxoCoin = Object.values(COINS).find(({ id }) => id === network)
  if (utxoCoin) return { address: addressOf(utxoCoin, toKey(hex(20))) ?? '' }
  switch (network) {
    case 'solana':
      return { address: base58.encode(randomBytes(32)) }
    case 'near':
      return { address: hex(32) }
    case 'monero': {
      // Only a view key sees what arrives, so its owner has a light-wallet server look.
      const { address, viewKey } = (await import('#world/coins/monero/outputs.ts')).newAddress()
      // Awaited, so that the view key is handed over before the address is given to a payer.
      await logIn(ground.chain(network), { address, view_key: viewKey })
      return { address }
    }
    case 'sui':
    case 'aptos':
      // 32 bytes are 64 digits; the first is replaced by `d`, which keeps the length and rules out
      // a leading zero.
      return { address: `0xd${hex(32).slice(1)}` }
    case 'starknet':
      // The leading 01 keeps the number below Starknet's field prime, which 32 random bytes could
      // exceed.
      return { address: `0x01${hex(31)}` }
    case 'quantus':
      return { address: toSs58(randomBytes(32), 189) }
    case 'xrp':
      return { address: (await import('xrpl')).encodeAccountID(randomBytes(20)) }
    case 'tron':
      return { address: (await import('tronweb')).utils.address.fromHex(`41${hex(20)}`) }
    case 'ton': {
      // One account in two spellings: the payer gets the friendly form, `depositedAt` looks up the
      // raw one.
      const address = new (await import('@ton/core')).Address(0, randomBytes(32))
      return { address: address.toString({ bounceable: false }), owner: address.toRawString() }
    }
    case 'stellar': {
      const address = (await import('@stellar/stellar-base')).StrKey.encodeEd25519PublicKey(STELLAR_ACCOUNT)
      // A Stellar account has to exist before it can be paid, hence the funding. The memo has nine
      // digits, as the upper bound of `randomInt` is exclusive.
      await ground.chain(network).fund(address, '1')
      return { address, memo: String(randomInt(1e8, 1e9)) }
    }
    default:
      return { address: getAddress(toHex(randomBytes(20))) }
  }
}

async function logIn({ answer }: Chain, account: object): Promise<void> {
  const asked = { path: '/login', method: 'POST', body: JSON.stringify(account) }
  const rest = { query: new URLSearchParams(), headers: new Headers(), bytes: Buffer.alloc(0), origin: '' }
  await answer({ ...rest, ...asked })
}

/** How much of the asset has reached the place, by the chain's own books. */
export async function depositedAt(
  ground: Ground,
  { address, owner = address, memo }: DepositPlace,
  asset: Asset,
): Promise<bigint> {
  const { network, symbol, address: contract } = asset
  if (ground.evmChains.has(network)) {
    const { ask, read } = await ground.evm(network).engine()
    return contract
      ? read<bigint>('Token', contract as Address, 'balanceOf', [owner])
      : BigInt(await ask<string>('eth_getBalance', [owner, 'latest']))
  }
  if (network === 'solana') {
    const { svm } = (await ground.solana()).ledger
    if (!contract) return svm.getBalance(owner as SolanaAddress) ?? 0n
    const account = svm.getAccount(tokenAccountOf(owner as SolanaAddress, contract as SolanaAddress))
    return (account.exists && readToken(account)?.amount) || 0n
  }
  // A chain without `received` counts as nothing paid. If the place has a memo, payments with
  // another are left out: of 5 with its own memo and 3 with a different one, it sees 5.
  const payments = (await ground.chain(network).received?.(owner, symbol)) ?? []
  return payments
    .filter((one) => memo === undefined || one.memo === memo)
    .reduce((sum, { amount }) => sum + amount, 0n)
}
