import { useQuery, useQueryClient } from '@tanstack/react-query'

import { activeChain } from '#chains/activeChain.ts'
import { agreedDecimals } from '#chains/agreedDecimals.ts'
import { PQ_VAULT_PROGRAM_ID } from '#config/deployment/pqAccounts.ts'
import { isSolanaAddress } from '#core/chains/solana/solanaAddress.ts'
import { keyring } from '#keyring/client/keyring.ts'
import type { WalletAccount } from '#keyring/core/walletAccount.ts'
import { tokensForChain } from '#portfolio/core/bundledTokens.ts'
import { refreshMoney } from '#portfolio/refreshMoney.ts'
import type { PqToken } from '#pq/screens/readPqTokens.ts'
import {
  loadPqSolanaVault,
  type PqSolanaVaultView,
  spendableVaultLamports,
  swappableVaultLamports,
} from '#pq/solana/loadPqSolanaVault.ts'
import { readMint } from '#pq/solana/sendFromPqSolana.ts'

const REREAD_MS = 20_000

export type PqVaultScreen = ReturnType<typeof usePqVault>

/** The vault of one wallet account, followed while a screen shows it. */
export function usePqVault(account: WalletAccount) {
  const queries = useQueryClient()
  const queryKey = ['pq-solana', account.id]
  const { data, error } = useQuery({
    queryKey,
    queryFn: async () => {
      const read = await loadPqSolanaVault({ account, keyring })
      return { ...read, tokens: read.tokens ?? queries.getQueryData<PqSolanaVaultView>(queryKey)?.tokens }
    },
    enabled: account.kind === 'hd' && PQ_VAULT_PROGRAM_ID !== '',
    refetchInterval: REREAD_MS,
  })
  const chain = activeChain('solana')
  const tokens = (data?.tokens ?? []).map(({ mint, raw, decimals }) => tokenOf(mint, decimals, raw))
  return {
    account,
    chain,
    vault: data,
    problem: data === undefined ? error : null,
    coin: { chainId: chain.id, address: 'native', ...chain.gasToken },
    coinRaw: data?.vaultLamports,
    tokens,
    isMissingTokens: data !== undefined && data.tokens === undefined,
    /** How much of a coin a payment or a swap can move. */
    spendable: (address: string, way: 'send' | 'swap'): bigint | undefined =>
      data &&
      (address === 'native'
        ? { send: spendableVaultLamports, swap: swappableVaultLamports }[way](data.vaultLamports)
        : data.tokens && (tokens.find((token) => token.address === address)?.raw ?? 0n)),
    isTokenAddress: isSolanaAddress,
    readToken: async (address: string): Promise<PqToken> => {
      const raw = tokens.find((token) => token.address === address)?.raw ?? 0n
      if (knownToken(address)) return tokenOf(address, 0, raw)
      const read = async (one: typeof chain) => (await readMint(one, address)).decimals
      return tokenOf(address, await agreedDecimals(chain, shortMint(address), read), raw)
    },
    refresh: () => {
      void queries.invalidateQueries({ queryKey })
      refreshMoney(queries)
    },
  }
}

const knownToken = (mint: string) => tokensForChain('solana').find(({ address }) => address === mint)
const shortMint = (mint: string) => `${mint.slice(0, 4)}…${mint.slice(-4)}`

/** A token that the wallet doesn't know is called by the ends of its mint: anybody can take any symbol. */
function tokenOf(mint: string, decimals: number, raw: bigint): PqToken {
  const known = knownToken(mint)
  return {
    chainId: 'solana',
    address: mint,
    symbol: known?.symbol ?? shortMint(mint),
    // Never one node's word where the wallet knows better: a payment could be a hundred times what was typed.
    decimals: known?.decimals ?? decimals,
    raw,
  }
}
