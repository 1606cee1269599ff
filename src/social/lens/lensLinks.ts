import { create } from 'zustand'

import { onWipe } from '#app/session/sessionHooks.ts'
import { socialKeys } from '#config/storageKeys/social.ts'
import { LENS_CHAIN } from '#core/social/lens/lensDeployment.ts'
import { asRecord } from '#lib/asValue.ts'
import { type Hex, isHex } from '#lib/encoding/hex.ts'
import { isRecord } from '#lib/isRecord.ts'
import { onLocalChange } from '#lib/onLocalChange.ts'
import { readLocal, writeLocal } from '#social/store/hostedFiles.ts'

import type { LensActor } from './client/LensAccount.ts'
import { signedInAs, signIn, signOut } from './client/lensSession.ts'

/** A post on Monad whose copy isn't on Lens, or may not be. */
export interface MissedCopy {
  readonly postId: Hex
  /** How it begins. */
  readonly excerpt: string
  /** It surely isn't there. */
  readonly sure: boolean
}

/** The account on Lens that a persona acts for. */
export interface LensLink {
  readonly account: Hex
  readonly handle: string | null
  readonly name: string | null
  /** The wallet's account whose persona it is. Its address can't be asked for any more when that is gone. */
  readonly accountId?: string
  readonly missed?: MissedCopy | undefined
}

type Links = Readonly<Record<string, LensLink>>

/** The name of a Lens network, and a persona's address in lower case. */
const KEY = /^[a-z0-9-]{1,30}:0x[0-9a-f]{40}$/
const keyOf = (persona: string) => `${LENS_CHAIN.name}:${persona.toLowerCase()}`

const cut = (value: unknown, max: number) => (typeof value === 'string' ? value.slice(0, max) : null)

const useLinks = create<{ links: Links }>()(() => ({ links: readLinks() }))
// Another tab has linked or unlinked somebody.
onLocalChange(socialKeys.lensLinks, () => {
  const links = readLinks()
  const { links: before } = useLinks.getState()
  useLinks.setState({ links })
  for (const key of Object.keys(before)) if (!links[key]) signOut(key.slice(key.indexOf(':') + 1))
})
onWipe(() => useLinks.setState({ links: {} }))

function readLinks(): Links {
  const entries = Object.entries(asRecord(readLocal(socialKeys.lensLinks))).flatMap(([key, link]) => {
    const { account, handle, name, accountId, missed } = asRecord(link)
    if (!KEY.test(key) || !isHex(account, 20)) return []
    const read: LensLink = {
      account,
      handle: cut(handle, 40),
      name: cut(name, 80),
      ...(typeof accountId === 'string' && { accountId }),
      ...(isRecord(missed) && { missed: readMissed(missed) }),
    }
    return [[key, read] as const]
  })
  return Object.fromEntries(entries)
}

function readMissed({ postId, excerpt, sure }: Record<string, unknown>): MissedCopy | undefined {
  return isHex(postId, 32) ? { postId, excerpt: cut(excerpt, 80) ?? '', sure: sure === true } : undefined
}

export function linkOf(persona: string | undefined): LensLink | undefined {
  return persona ? useLinks.getState().links[keyOf(persona)] : undefined
}

/** The same for a screen, which follows it. */
export function useLensLink(persona: string | undefined): LensLink | undefined {
  return useLinks(({ links }) => (persona ? links[keyOf(persona)] : undefined))
}

/** By persona, the account of the wallet that it belongs to. */
const readFormer = () => asRecord(readLocal(socialKeys.lensFormer))

/** Whether a persona was linked once. What it has for fees on Lens Chain stays there. */
export const wasLinked = (persona: string): boolean => keyOf(persona) in readFormer()

/** Without a link the persona is also signed out. */
export function setLink(persona: string, link: LensLink | undefined): void {
  const { [keyOf(persona)]: before, ...others } = readLinks()
  if (before && !link)
    writeLocal(socialKeys.lensFormer, { ...readFormer(), [keyOf(persona)]: before.accountId ?? '' })
  const links = link ? { ...others, [keyOf(persona)]: link } : others
  writeLocal(socialKeys.lensLinks, links)
  useLinks.setState({ links })
  if (!link) signOut(persona)
}

/** Stored with the link, so that it survives a reload. */
export function noteMissedCopy(persona: string, missed: MissedCopy | undefined): void {
  const link = linkOf(persona)
  if (link) setLink(persona, { ...link, missed })
}

/** For an account that was removed from the wallet. */
export function forgetLinksOf(accountId: string): void {
  for (const [key, link] of Object.entries(readLinks()))
    if (link.accountId === accountId) setLink(key.slice(key.indexOf(':') + 1), undefined)
  const others = Object.entries(readFormer()).filter(([, owner]) => owner !== accountId)
  writeLocal(socialKeys.lensFormer, Object.fromEntries(others))
}

/** Signs in for the linked account unless that is done. */
export async function ensureSignedIn(actor: LensActor, { account }: LensLink): Promise<void> {
  if (!signedInAs(actor.address, account)) await signIn(actor, account)
}
