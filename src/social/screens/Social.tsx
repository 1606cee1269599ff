/*
 * Renders the social section as tabs over one open screen, inside a context that hands the screens
 * the account, its writer and ways to move elsewhere. On a gated tab the age notice comes first,
 * then the identity choice where posting is possible, and then the screen itself. Both answers are
 * read from the social store, so a change there renders the next step without any state being
 * passed back up. A hook beside this loads shared data and keeps moderation fresh.
 */
import { useEffect, useMemo, useState } from 'react'

import { usePanels } from '#app/navigation/usePanels.ts'
import { BigButton } from '#app/ui/BigButton.tsx'
import { PanelErrorBoundary } from '#app/ui/PanelErrorBoundary.tsx'
import { Tabs } from '#app/ui/Tabs.tsx'
import { hasLens } from '#config/deployment/lens.ts'
import { INSCRIPTION_ADDRESS } from '#config/deployment/social.ts'
import { WALLET_PERSONA } from '#core/social/limits.ts'
import type { WalletAccount } from '#keyring/core/walletAccount.ts'
import { poll } from '#lib/poll.ts'
import { SocialFxOverlay } from '#social/celebrate/SocialFxOverlay.tsx'
import { useSocialStore } from '#social/store/useSocialStore.ts'

import { IdentityChoiceCard } from './identity/IdentityChoiceCard.tsx'
import { SECTIONS, type SectionId } from './sections.ts'
import { useSectionT } from './texts.ts'
import { type Section, SectionContext } from './useSection.ts'
import { useWriter } from './useWriter.ts'

const MODERATION_EVERY_MS = 30_000

/**
 * Either way of posting is enough. With neither, the identity choice is skipped and gated screens
 * open right after the age notice.
 */
const canPost = INSCRIPTION_ADDRESS !== '' || hasLens
const hasMessages = SECTIONS.some(({ id }) => id === 'messages')

/** The social section. What people wrote waits for the age notice and, where one can post, for an identity. */
export function Social({ account }: { account: WalletAccount }) {
  const t = useSectionT()
  // Before the persona is read: an account that posts as its wallet is known by its address.
  useSocialStore.getState().registerAccountAddress(account.id, account.evmAddress)
  const writer = useWriter(account)
  const panels = usePanels()
  const adult = useSocialStore((store) => store.adult)
  const identity = useSocialStore((store) => store.identity)
  const [open, setOpen] = useState<SectionId>('feed')
  // Counts presses on the tab that is already open. The context carries the number, so a screen
  // can react to each further press.
  const [asked, setAsked] = useState(0)
  // Polling waits until the age is confirmed, and the first refresh is set for 30 seconds after
  // that. What `poll` returns serves as the effect's cleanup.
  useModeration(adult)

  // A new object here re-renders whatever reads the context, so it is rebuilt only when one of its
  // inputs changes.
  const section = useMemo<Section>(
    () => ({
      account,
      writer,
      onBuyToken: (initialAddress, initialChainId) =>
        panels.open('buyca', { initialAddress, initialChainId }),
      onOpenPersona: () => setOpen('me'),
      asked,
    }),
    [account, writer, panels, asked],
  )
  // An id that isn't among the sections falls back to the first one. With no sections at all this
  // is undefined, hence the checks below.
  const shown = SECTIONS.find(({ id }) => id === open) ?? SECTIONS[0]
  // The error boundary's key joins section and account, so changing either mounts the screen
  // afresh: state of the former account is dropped, and so is a caught error.
  return (
    <SectionContext value={section}>
      <SocialFxOverlay />
      <div className="z-group">
        <Tabs
          label={t('tabs.aria')}
          stays
          tabs={SECTIONS.map(({ id, name, icon }) => ({ id, text: t(`tabs.${name}`), icon }))}
          open={shown?.id ?? open}
          onOpen={(id) => (id === open ? setAsked(asked + 1) : setOpen(id))}
        >
          {shown?.gated && !adult ? (
            <AgeNotice onLeave={hasMessages ? () => setOpen('messages') : undefined} />
          ) : shown?.gated && !identity && canPost ? (
            <ChooseIdentity account={account} onLit={() => setOpen('me')} />
          ) : (
            shown && (
              <PanelErrorBoundary key={`${shown.id} ${account.id}`} label="This section" inline>
                <shown.Screen />
              </PanelErrorBoundary>
            )
          )}
        </Tabs>
      </div>
    </SectionContext>
  )
}

function AgeNotice({ onLeave }: { onLeave: (() => void) | undefined }) {
  const t = useSectionT()
  return (
    <section className="z-pane z-empty">
      <div>
        <h2 className="z-title">{t('age.title')}</h2>
        <p className="z-text">{t('age.body')}</p>
      </div>
      <BigButton onClick={useSocialStore.getState().confirmAdult}>{t('age.confirm')}</BigButton>
      {onLeave && (
        <BigButton variant="plain" onClick={onLeave}>
          {t('age.leave')}
        </BigButton>
      )}
      <p className="z-note">{t('age.kept')}</p>
    </section>
  )
}

/**
 * The anonymous choice leaves the person on the tab they wanted. The light one also sets the
 * persona and moves on to the `me` section.
 */
function ChooseIdentity({ account, onLit }: { account: WalletAccount; onLit: () => void }) {
  const { chooseIdentity, setPersona } = useSocialStore.getState()
  return (
    <IdentityChoiceCard
      onAnonymous={() => chooseIdentity('anon')}
      onLight={() => {
        chooseIdentity('light')
        // Without an EVM address the identity is still stored, but the persona stays as it was.
        if (account.evmAddress) setPersona(account.id, WALLET_PERSONA)
        onLit()
      }}
    />
  )
}

/** What the operator hides, and how far posts were looked at. */
function useModeration(adult: boolean): void {
  // `void` keeps the call's result from being taken for the effect's cleanup.
  useEffect(() => void useSocialStore.getState().loadShared(), [])
  useEffect(
    () =>
      adult
        ? poll(() => useSocialStore.getState().refreshModeration(), {
            everyMs: MODERATION_EVERY_MS,
            firstAfterMs: MODERATION_EVERY_MS,
            paused: () => document.hidden,
          })
        : undefined,
    [adult],
  )
}
