import { getAddress } from 'viem'

import { hasCode } from '#chains/evm/hasCode.ts'
import { monadClient } from '#chains/mail/monadChain.ts'
import { STEALTH_SCHEME_HYBRID } from '#core/privacy/stealth/stealthSchemes.ts'
import { STEALTH_REGISTRY_ADDRESS } from '#core/privacy/stealthRegistry.ts'
import { equalBytes } from '#lib/bytes/equalBytes.ts'
import type { Hex } from '#lib/encoding/hex.ts'
import { mailSettings } from '#messaging/identity/mailSettings.ts'

import { myMetaAddress } from './ownMeta.ts'
import { metaBytes } from './publishedMeta.ts'
import { resolveOwner } from './resolveStealth.ts'
import type { StealthAccount } from './StealthAccount.ts'

export interface ReceivingStatus {
  /** The mail key's address, under which payers look. */
  readonly owner: Hex
  /** Others find exactly this account's own meta-address. */
  readonly published: boolean
  /** The best that the account offers. */
  readonly scheme: bigint
  /** Whoever knows only the key's address finds it too. True where there is nothing to list, or nowhere. */
  readonly isListed: boolean
}

/** Throws when it can't be found out: somebody who can't be reached is not somebody who is off. */
export async function receivingPublished(account: StealthAccount): Promise<ReceivingStatus> {
  const { accountId, keyring } = account
  const owner = getAddress(await keyring.mailAddress(accountId, mailSettings().rotation))
  const [own, found] = await Promise.all([myMetaAddress(account), resolveOwner(owner)])
  const isOwn = found?.scheme === own.schemeId && equalBytes(metaBytes(found), own.meta)
  const canBeListed = own.schemeId === STEALTH_SCHEME_HYBRID && found?.via !== 'registry'
  const isListed = !canBeListed || !(await hasCode(monadClient(), STEALTH_REGISTRY_ADDRESS))
  return { owner, published: isOwn, scheme: own.schemeId, isListed }
}
