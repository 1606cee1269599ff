/*
 * Turns a WalletConnect session proposal into an `eth_requestAccounts` call for the site pipeline
 * and carries the outcome back to the kit. `connect` opens the session with the given account and
 * derives the grant's key from the new topic. `deliver` rejects the proposal for any answer but a
 * result. A peer marked as a scam enters the pipeline with a refusal, others with their warnings
 * as dangers.
 */
import type { IWalletKit, WalletKitTypes } from '@reown/walletkit'
import { buildApprovedNamespaces, getSdkError } from '@walletconnect/utils'

import { joinSentences } from '#app/i18n/joinSentences.ts'
import { effectiveNetworks } from '#app/settings/networks.ts'
import { useSettingsStore } from '#app/settings/settings.ts'
import { submitSiteCall } from '#guard/pipeline/sitePipeline.ts'
import type { WalletAccount } from '#keyring/core/walletAccount.ts'
import { attempt } from '#lib/attempt.ts'
import { UserError } from '#lib/UserError.ts'

import { refreshWcSessions, wcGrantKey } from './refreshWcSessions.ts'
import { t } from './texts.ts'
import { useWalletConnect } from './useWalletConnect.ts'
import { callerOf, verifyWarnings, wcPeerOf } from './wcPeer.ts'

const SOLANA_MAINNET = 'solana:5eykt4UsFv8P8NJdTREpY1vzqKqZKvdp'

/**
 * `listenToKit` builds the same id to withdraw the call when its proposal expires, so both must
 * use this function.
 */
export const wcProposalRequestId = (id: number): string => `wc-proposal:${id}`

/** Whatever doesn't end in a session is rejected through the kit. */
export function handleSessionProposal(
  kit: IWalletKit,
  proposal: WalletKitTypes.SessionProposal,
): Promise<void> {
  const { id, params, verifyContext } = proposal
  const peer = wcPeerOf(params.proposer.metadata, verifyContext)
  const warnings = verifyWarnings(peer)
  return submitSiteCall({
    ...callerOf(peer),
    ...(peer.isScam ? { refusal: joinSentences(...warnings) } : { dangers: warnings }),
    id: wcProposalRequestId(id),
    grantKey: undefined,
    family: 'evm',
    method: 'eth_requestAccounts',
    params: [],
    // The topic exists only once the kit has approved the session, which is why the call starts
    // without a grant key.
    connect: async (account) => ({
      result: null,
      grantKey: wcGrantKey(await openSession(kit, proposal, account)),
    }),
    deliver: (answer) => {
      // A result means that `connect` has already opened the session, so there is nothing left to
      // tell the kit.
      if (answer.is === 'result') return
      if (peer.isScam) useWalletConnect.setState({ error: t('wc.err.refusedScam') })
      kit.rejectSession({ id, reason: getSdkError('USER_REJECTED') }).catch(() => undefined)
    },
  })
}

/** Gives the session's topic. */
async function openSession(
  kit: IWalletKit,
  { id, params }: WalletKitTypes.SessionProposal,
  account: WalletAccount,
): Promise<string> {
  const offer = { proposal: params, supportedNamespaces: supportedNamespaces(account) }
  // `buildApprovedNamespaces` throws if the site requires something that isn't offered. That case
  // and an empty outcome end in the same error.
  const namespaces = attempt(() => buildApprovedNamespaces(offer)) ?? {}
  if (Object.keys(namespaces).length === 0) throw new UserError(t('wc.err.unsupported'))
  try {
    const { topic } = await kit.approveSession({ id, namespaces })
    refreshWcSessions(kit)
    return topic
  } catch (cause) {
    throw new UserError(t('wc.err.connect'), { cause })
  }
}

/** An imported key has only one of the two. */
function supportedNamespaces({ evmAddress, solanaAddress }: WalletAccount) {
  // Enabled EVM chains 1 and 8453 give 'eip155:1' and 'eip155:8453', and the accounts below become
  // 'eip155:1:0x…' and 'eip155:8453:0x…'.
  const chains = effectiveNetworks(useSettingsStore.getState()).flatMap(({ kind, chainId }) =>
    kind === 'evm' && chainId ? [`eip155:${chainId}`] : [],
  )
  return {
    ...(evmAddress && {
      eip155: {
        chains,
        methods: [
          'eth_sendTransaction',
          'personal_sign',
          'eth_signTypedData',
          'eth_signTypedData_v4',
          'wallet_switchEthereumChain',
          'wallet_addEthereumChain',
        ],
        events: ['accountsChanged', 'chainChanged'],
        accounts: chains.map((chain) => `${chain}:${evmAddress}`),
      },
    }),
    ...(solanaAddress && {
      solana: {
        chains: [SOLANA_MAINNET],
        methods: ['solana_signTransaction', 'solana_signMessage'],
        events: [],
        accounts: [`${SOLANA_MAINNET}:${solanaAddress}`],
      },
    }),
  }
}
