/*
 * Reads Morpho vaults from the chain for one owner and turns a pasted address into a vault. Each
 * vault's figures come from several contract calls at once, then from follow-up calls that depend
 * on the share balance. Yields are fetched separately and joined by address at the end.
 */
import { type Address, erc20Abi, erc4626Abi } from 'viem'
import { readContract, simulateContract } from 'viem/actions'

import type { EvmClient } from '#chains/evm/evmClient.ts'
import { MORPHO_VAULTS, type MorphoVault } from '#config/deployment/lending.ts'
import { lendClient } from '#defi/lending/markets/lendChain.ts'
import {
  amountsOrZero,
  balanceOf,
  ownAsset,
  pastedAddress,
  readable,
  readAsset,
} from '#defi/lending/markets/lendReads.ts'
import { lendStepT as t } from '#defi/lending/markets/texts.ts'
import { displayNumber } from '#lib/amounts/displayNumber.ts'
import type { Fetch } from '#lib/http/serviceFetch.ts'
import { UserError } from '#lib/UserError.ts'
import { tokenName, tokenSymbol } from '#portfolio/core/strangerText.ts'

import { getMorphoApys } from './getMorphoApys.ts'

/** Numbers are whole tokens of the asset. */
export interface MorphoVaultState extends MorphoVault {
  readonly totalAssets: number
  /**
   * Raw units of the vault's own share token, not of the asset.
   */
  readonly shares: bigint
  readonly position: number
  /** Below `position` while the vault lacks liquidity. */
  readonly maxWithdraw: number
  readonly wallet: number
  /**
   * In the asset's base units, like `walletRaw`, so nothing is lost to rounding.
   */
  readonly maxWithdrawRaw: bigint
  readonly walletRaw: bigint
  /** One of those two couldn't be read and stands as 0. */
  readonly unread: boolean
  /**
   * Null when the fetched yields have no entry for this address.
   */
  readonly apy: number | null
}

/** Those of the vaults that can be read, in their order. */
export async function readMorphoVaults(
  owner: string,
  vaults: readonly MorphoVault[] = MORPHO_VAULTS,
  client: EvmClient = lendClient(),
  fetch?: Fetch,
): Promise<MorphoVaultState[]> {
  // Both run side by side. `readable` may leave vaults out, so a yield can't be matched by
  // position in the list and is looked up by address.
  const [apys, states] = await Promise.all([
    getMorphoApys(
      vaults.map(({ address }) => address),
      fetch,
    ),
    readable(vaults.map((vault) => getMorphoPosition(vault, owner as Address, client))),
  ])
  return states.map((state) => ({ ...state, apy: apys.get(state.address) ?? null }))
}

async function getMorphoPosition(vault: MorphoVault, owner: Address, client: EvmClient) {
  const contract = { abi: erc4626Abi, address: vault.address }
  // Built-in vaults are recognised by object identity, so a copy of one has its asset read again.
  // A failure of the asset, the total or the shares fails this vault as a whole; only the two
  // amounts below can fall back to 0.
  const [asset, total, shares, { mostRaw, walletRaw, unread }] = await Promise.all([
    // A pasted vault was stored with what the nodes said of its asset then.
    MORPHO_VAULTS.includes(vault) ? vault.asset : ownAsset(client, vault.asset),
    readContract(client, { ...contract, functionName: 'totalAssets' }),
    balanceOf(client, vault.address, owner),
    amountsOrZero({
      mostRaw: readContract(client, { ...contract, functionName: 'maxWithdraw', args: [owner] }),
      walletRaw: balanceOf(client, vault.asset.address, owner),
    }),
  ])
  // With 0 shares the `&&` stops at 0n and the conversion call is skipped.
  const worth =
    shares && (await readContract(client, { ...contract, functionName: 'convertToAssets', args: [shares] }))
  // Newer vaults name no limit and answer 0 for everybody, so what is said not to leave is tried.
  const canLeave = mostRaw === 0n && shares > 0n && (await paysOut(client, vault.address, owner, shares))
  // For shares worth 500 and a stated limit of 0, a redeem that simulates well gives 500 and a
  // failing one leaves 0. A limit that couldn't be read also stands as 0 and is tried the same
  // way, though `unread` stays set.
  const maxWithdrawRaw = canLeave ? worth : mostRaw
  const whole = (raw: bigint) => displayNumber(raw, asset.decimals)
  return {
    ...vault,
    asset,
    totalAssets: whole(total),
    shares,
    position: whole(worth),
    maxWithdraw: whole(maxWithdrawRaw),
    wallet: whole(walletRaw),
    maxWithdrawRaw,
    walletRaw,
    unread,
  }
}

/**
 * Simulates redeeming all the shares from the owner to the owner; nothing is broadcast. It is all
 * or nothing: a vault that could pay only a part answers false, and so does a failed request.
 */
const paysOut = (client: EvmClient, address: Address, owner: Address, shares: bigint): Promise<boolean> =>
  simulateContract(client, {
    abi: erc4626Abi,
    address,
    functionName: 'redeem',
    args: [shares, owner, owner],
    account: owner,
  }).then(
    () => true,
    () => false,
  )

/**
 * A built-in address returns the listed object itself, which `getMorphoPosition` later recognises
 * by identity. For others, an answer to `asset` is the test for being a vault, so its failure
 * becomes the user's error. A missing name or symbol only falls back to a placeholder, and the
 * result is marked as not listed.
 */
export async function resolveMorphoVault(
  text: string,
  client: EvmClient = lendClient(),
): Promise<MorphoVault> {
  const address = pastedAddress(text)
  const builtIn = MORPHO_VAULTS.find((vault) => vault.address === address)
  if (builtIn) return builtIn
  const token = await readContract(client, { abi: erc4626Abi, address, functionName: 'asset' }).catch(
    (cause: unknown) => {
      throw new UserError(t('noVault'), { cause })
    },
  )
  const [name, symbol, asset] = await Promise.all([
    readContract(client, { abi: erc20Abi, address, functionName: 'name' }).catch(() => 'Vault'),
    readContract(client, { abi: erc20Abi, address, functionName: 'symbol' }).catch(() => 'VAULT'),
    readAsset(client, token, '?'),
  ])
  return { address, name: tokenName(name), symbol: tokenSymbol(symbol), listed: false, asset }
}
