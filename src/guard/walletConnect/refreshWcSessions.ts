/*
 * Copies the kit's active sessions into the `useWalletConnect` store as plain rows. Every call
 * reads the whole list from the kit again, so nothing here has to follow single changes.
 */
import type { IWalletKit } from '@reown/walletkit'

import { guardKeys } from '#config/storageKeys/guard.ts'
import { grantKeyOf } from '#guard/permissions/core/siteGrant.ts'
import { writeLocalFlag } from '#lib/localFlag.ts'

import { useWalletConnect } from './useWalletConnect.ts'
import { wcPeerOf } from './wcPeer.ts'

/**
 * The key holds the session's topic, not the site's address, so two sessions of one site have
 * separate grants. The tests read such a grant as `wc|<topic>`.
 */
export const wcGrantKey = (topic: string): string => grantKeyOf('wc', topic)

export function refreshWcSessions(kit: IWalletKit): void {
  const sessions = Object.values(kit.getActiveSessions()).map(({ topic, peer, namespaces }) => {
    const { name, claimedUrl, icon } = wcPeerOf(peer.metadata)
    // An account is written `namespace:chain:address`, so "eip155:8453:0xabc" gives "0xabc". The
    // first account of the namespace stands for the session; a namespace that it lacks gives
    // undefined instead of an error.
    const addressIn = (namespace: string) => namespaces[namespace]?.accounts[0]?.split(':')[2]
    return { topic, name, url: claimedUrl, icon, evm: addressIn('eip155'), solana: addressIn('solana') }
  })
  // The list is replaced, not merged, so a session that has ended drops out by its absence.
  useWalletConnect.setState({ sessions })
  // So that a wipe knows, without loading the kit, whether there are sites to tell.
  writeLocalFlag(guardKeys.hasWcSessions, sessions.length > 0)
}
