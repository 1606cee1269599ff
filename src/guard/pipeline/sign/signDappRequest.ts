import type { SiteCheck } from '#guard/pipeline/siteCheck.ts'
import type { WalletAccount } from '#keyring/core/walletAccount.ts'
import type { KeyringCalls } from '#keyring/protocol.ts'

export interface SiteSigner {
  readonly account: WalletAccount
  readonly keyring: KeyringCalls
  readonly repeats?: readonly string[] | undefined
}

export type OnDoubt = (sentence: string) => void

/** Signs exactly what was reviewed. The results are listed at `SiteAnswer`; a refusal is thrown. */
export async function signDappRequest(
  check: SiteCheck,
  signer: SiteSigner,
  onDoubt: OnDoubt,
): Promise<unknown> {
  switch (check.input.family) {
    case 'evm':
      return (await import('./signEvmRequest.ts')).signEvmRequest(check, signer)
    case 'solana':
      return (await import('./signSolanaRequest.ts')).signSolanaRequest(check, signer)
    case 'near':
      return (await import('./signNearRequest.ts')).signNearRequest(check.input, signer, onDoubt)
  }
}
