/*
 * Holds the person's social preferences together with the operator's blocklist and moderation
 * file. It starts from the copies in `localStorage`, so both lists apply before anything is
 * fetched. Preferences change through `change`, which reads the stored record, applies a patch,
 * writes it back and then updates the state. The operator's lists come in through `loadShared` and
 * `refreshModeration`, and a failed request leaves the ones in use. Account addresses live in
 * memory only and have to be registered before an account can post as the wallet.
 */
import { create } from 'zustand'

import { onWipe } from '#app/session/sessionHooks.ts'
import { hostHas } from '#config/deployment/backend.ts'
import { socialKeys } from '#config/storageKeys/social.ts'
import { PERSONA_SLOTS, WALLET_PERSONA } from '#core/social/limits.ts'
import { ADDRESS_FORM, lowerForm } from '#core/social/records/lowerForm.ts'
import type { ModerationFile, SharedBlocklist } from '#social/moderation/hostedLists.ts'

import {
  fetchBlocklist,
  fetchModeration,
  keptBlocklist,
  keptModeration,
  readLocal,
  writeLocal,
} from './hostedFiles.ts'
import { type SocialPrefs, readSocialPrefs, withEntry } from './socialPrefs.ts'

export interface SocialStore extends SocialPrefs {
  readonly shared: SharedBlocklist
  /** "stale": an older copy is in use. "unavailable": there is none. */
  readonly sharedState: 'loading' | 'ready' | 'stale' | 'unavailable'
  readonly moderation: ModerationFile | undefined

  readonly loadShared: () => Promise<void>
  readonly refreshModeration: () => Promise<void>

  readonly confirmAdult: () => void
  readonly setAutoPictures: (on: boolean) => void
  /** One more than the `offered` ones. */
  readonly showAnotherPersona: (offered: number) => void
  readonly closeLensInvite: () => void
  readonly chooseIdentity: (kind: 'anon' | 'light') => void
  readonly acceptPermanence: () => void
  readonly follow: (address: string) => void
  readonly unfollow: (address: string) => void
  readonly block: (address: string) => void
  readonly unblock: (address: string) => void
  readonly hide: (postId: string) => void
  readonly hideLens: (postId: string) => void

  /** What the account posts as: 0 to 15, or `WALLET_PERSONA`. */
  readonly personaOf: (accountId: string) => number
  /** The wallet itself can be chosen only after `registerAccountAddress`. */
  readonly setPersona: (accountId: string, persona: number) => void
  /** Called whenever the section is drawn, with "" for an account without an EVM address. */
  readonly registerAccountAddress: (accountId: string, address: string) => void
  /** After the account was removed from the wallet. */
  readonly forgetAccount: (accountId: string, evmAddress: string) => void
}

export function createSocialStore() {
  // An account that posts as the wallet is known by its address, also after it was imported anew.
  const accountAddresses = new Map<string, string>()

  return create<SocialStore>()((set, get) => {
    // `set` merges, so the operator's lists stay while the preferences go back to their defaults.
    // Nothing is written to storage here.
    onWipe(() => {
      accountAddresses.clear()
      set(readSocialPrefs(undefined))
    })
    let isStored = true
    /** Starts from what is stored, which another tab may have changed, unless our own last change isn't there. */
    const change = (patch: (prefs: SocialPrefs) => Partial<SocialPrefs>) => {
      const stored = isStored ? readLocal(socialKeys.prefs) : undefined
      // With nothing stored, or after a failed write, our own state is the start.
      // `readSocialPrefs` also picks the preferences out of it, so that the operator's lists
      // aren't stored along with them.
      const prefs = stored === undefined || stored === null ? readSocialPrefs(get()) : readSocialPrefs(stored)
      const next = { ...prefs, ...patch(prefs) }
      // Remembers whether the write worked, for the next change; the state is set either way, so
      // the change holds in this tab.
      isStored = writeLocal(socialKeys.prefs, next)
      set(next)
    }
    const add = (list: 'following' | 'blocked' | 'hidden' | 'hiddenLens', entry: string) =>
      change((prefs) => ({ [list]: withEntry(prefs[list], entry) }))
    const remove = (list: 'following' | 'blocked', entry: string) =>
      change((prefs) => ({ [list]: prefs[list].filter((one) => one !== entry) }))

    return {
      ...readSocialPrefs(readLocal(socialKeys.prefs)),
      shared: keptBlocklist() ?? { authors: [], ids: [], roots: [] },
      sharedState: 'loading',
      moderation: keptModeration(),

      loadShared: async () => {
        const [fetched, moderation] = await Promise.all([fetchBlocklist(), fetchModeration()])
        // A list that couldn't be had adds no key, and the one in use stays. `sharedState` speaks
        // of the blocklist alone: a missing moderation file doesn't show in it. Where `hostHas`
        // denies the file, its absence is no failure and the state is "ready".
        set({
          ...(fetched && { shared: fetched }),
          sharedState:
            fetched || !hostHas('/social-blocklist.json')
              ? 'ready'
              : keptBlocklist()
                ? 'stale'
                : 'unavailable',
          ...(moderation && { moderation }),
        })
      },
      refreshModeration: async () => {
        const moderation = await fetchModeration()
        if (moderation) set({ moderation })
      },

      confirmAdult: () => change(() => ({ adult: true })),
      setAutoPictures: (autoPictures) => change(() => ({ autoPictures })),
      showAnotherPersona: (offered) => change(() => ({ personaCount: Math.min(PERSONA_SLOTS, offered + 1) })),
      closeLensInvite: () => change(() => ({ lensInviteClosed: true })),
      chooseIdentity: (identity) => change(() => ({ identity })),
      acceptPermanence: () => change(() => ({ acceptedPermanence: true })),
      // Lower case is needed here and below: `readSocialPrefs` drops other spellings at the next
      // read, and `remove` compares exactly.
      follow: (address) => add('following', address.toLowerCase()),
      unfollow: (address) => remove('following', address.toLowerCase()),
      block: (address) => add('blocked', address.toLowerCase()),
      unblock: (address) => remove('blocked', address.toLowerCase()),
      hide: (postId) => add('hidden', postId.toLowerCase()),
      // Keeps its case, unlike the other ids: `LENS_ID` allows both, so two ids may differ by case
      // alone.
      hideLens: (postId) => add('hiddenLens', postId),

      personaOf: (accountId) => {
        const { persona, walletIdentity } = get()
        const address = accountAddresses.get(accountId)
        // The wallet goes before a stored number, which may still be there from an earlier choice.
        // An account without either posts as persona 0.
        return address && walletIdentity.includes(address) ? WALLET_PERSONA : (persona[accountId] ?? 0)
      },
      // Choosing the wallet for an account whose address isn't registered does nothing. A numbered
      // persona also frees the address, and so ends the wallet choice for other accounts with the
      // same one.
      setPersona: (accountId, number) => {
        const address = accountAddresses.get(accountId)
        if (number !== WALLET_PERSONA)
          change(({ persona, walletIdentity }) => ({
            persona: { ...persona, [accountId]: number },
            walletIdentity: walletIdentity.filter((one) => one !== address),
          }))
        else if (address)
          change(({ walletIdentity }) => ({
            walletIdentity: withEntry(
              walletIdentity.filter((one) => one !== address),
              address,
            ),
          }))
      },
      // An address that can't be read, such as "", removes the earlier one, so the account no
      // longer counts as the wallet.
      registerAccountAddress: (accountId, address) => {
        const known = lowerForm(address, ADDRESS_FORM)
        if (known) accountAddresses.set(accountId, known)
        else accountAddresses.delete(accountId)
      },
      forgetAccount: (accountId, evmAddress) => {
        accountAddresses.delete(accountId)
        // Takes the address from the caller, since the account may never have been registered in
        // this session. Another account with that address loses the wallet choice too.
        change(({ persona: { [accountId]: _, ...persona }, walletIdentity }) => ({
          persona,
          walletIdentity: walletIdentity.filter((one) => one !== evmAddress.toLowerCase()),
        }))
      },
    }
  })
}

/**
 * Made at import, so storage is read at that moment.
 */
export const useSocialStore = createSocialStore()
