// Cards as the sharing screens need them. Nothing here proves whose a card is: people do, by its safety number.

import { KovraFault } from '#passwords/core/KovraFault.ts'
import { attempt } from '#lib/attempt.ts'
import { bytesToHex, hexToBytes, isHex } from '#lib/encoding/hex.ts'
import { isId } from '#passwords/core/formats.ts'
import { type VaultCard, decodeCard, isSameCard, safetyNumber } from '#passwords/core/keys/card.ts'
import { CardConflictError } from '#passwords/core/vault/cardDirectory.ts'
import type { KovraVault } from '#passwords/core/vault/KovraVault.ts'
import type { PendingGrant } from '#passwords/core/vault/VaultState.ts'

export interface CardView {
  readonly card: VaultCard
  readonly vaultId: string
  /** Groups of digits between single blanks. */
  readonly safety: string
  readonly isMe: boolean
}

export interface GrantSender {
  /** The published card that signed the grant, if there is exactly one. */
  readonly sender: CardView | null
  readonly conflict: boolean
  readonly truncated: boolean
  /** The card that the vault already holds for that vault id. */
  readonly known: CardView | null
  readonly mismatch: boolean
}

export function cardView(card: VaultCard, me: string): CardView {
  const vaultId = bytesToHex(card.vaultId)
  return { card, vaultId, safety: safetyNumber(card), isMe: vaultId === me }
}

/** `squatted`: somebody else's card claims this vault's id. */
export async function cardStatus(vault: KovraVault): Promise<{ published: boolean; squatted: boolean }> {
  const { cards, conflict } = await vault.fetchCards(vault.me)
  const own = cards.filter((card) => isSameCard(card, vault.card))
  return { published: own.length > 0, squatted: conflict || own.length < cards.length }
}

/** From a vault id or a whole card, in hex. */
export async function lookupCard(vault: KovraVault, typed: string): Promise<CardView> {
  const text = typed.replace(/\s/g, '').toLowerCase().replace(/^0x/, '')
  if (text === '' || !isHex(`0x${text}`))
    throw new KovraFault(
      'noCardText',
      "that isn't a vault id or a Kovra card. Paste the 32-character vault id or the whole card they sent",
    )
  const card = isId(text) ? await publishedCardOf(vault, text) : attempt(() => decodeCard(hexToBytes(text)))
  if (!card)
    throw new KovraFault(
      'badCard',
      "that isn't a Kovra card. Ask them to copy it again from Sharing in their Kovra",
    )
  return cardView(card, vault.me)
}

async function publishedCardOf(vault: KovraVault, vaultId: string): Promise<VaultCard> {
  const card = await vault.fetchCard(vaultId).catch((error: unknown) => {
    if (!(error instanceof CardConflictError)) throw error
    throw new KovraFault(
      'cardConflict',
      'more than one card claims that vault id, so someone may be impersonating them. Ask them to send you their whole card (Sharing, then Copy my card) and compare the safety number',
    )
  })
  if (card) return card
  throw new KovraFault(
    'unpublished',
    "there's no published card for that vault id. Ask them to publish theirs (Sharing, then Publish my card), or to send you their whole card",
  )
}

export async function grantSender(vault: KovraVault, pending: PendingGrant): Promise<GrantSender> {
  const { grant, opened } = pending
  const [all, { cards }] = await Promise.all([
    vault.fetchCards(grant.from),
    vault.fetchCards(grant.from, opened.verify),
  ])
  const signers = cards.length > 0 ? cards : all.cards.filter((card) => vault.offerSignedBy(pending, card))
  const sender = signers.length === 1 ? signers[0] : undefined
  const known = vault.knownCard(grant.from)
  return {
    sender: sender ? cardView(sender, vault.me) : null,
    conflict: all.conflict || signers.length > 1,
    truncated: all.truncated,
    known: known ? cardView(known, vault.me) : null,
    mismatch: known !== undefined && sender !== undefined && !isSameCard(known, sender),
  }
}

/** By its card all devices, and all members, tell whether an item in a shared folder is this vault's. */
export async function publishForSharing(vault: KovraVault): Promise<void> {
  if (!(await vault.isCardPublished())) await vault.publishCard()
}

export async function acceptOffer(vault: KovraVault, pending: PendingGrant, card: VaultCard): Promise<void> {
  await publishForSharing(vault)
  await vault.acceptGrant(vault.offerSignedBy(pending, card) ?? pending, card)
}
