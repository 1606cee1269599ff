/*
 * Lists apps for Monad and NEAR, filtered by category, and opens the chosen one. The tab decides
 * the list, the texts and whether WalletConnect is offered. What opening does further depends on
 * where the wallet runs: the in-app browser takes over from the panel, while elsewhere the panel
 * stays and a toast tells how to connect. `how` and `open` both test for the in-app browser first
 * and the extension second, so the introduction and the behaviour agree.
 */
import { useState } from 'react'

import { usePanelName } from '#app/guide/features/panelNames.ts'
import { joinSentences } from '#app/i18n/joinSentences.ts'
import type { PanelProps } from '#app/navigation/PanelArgs.ts'
import { usePanels } from '#app/navigation/usePanels.ts'
import { extensionRuntime } from '#app/session/platform/extensionRuntime.ts'
import { hasInAppBrowser } from '#app/session/platform/nativeShell.ts'
import { BigButton } from '#app/ui/BigButton.tsx'
import { Choices } from '#app/ui/Choices.tsx'
import { Footer } from '#app/ui/Footer.tsx'
import { Icon } from '#app/ui/Icon.tsx'
import { Panel } from '#app/ui/Panel.tsx'
import { PanelBar } from '#app/ui/PanelBar.tsx'
import { Row } from '#app/ui/Row.tsx'
import { Rows } from '#app/ui/Rows.tsx'
import { Tabs } from '#app/ui/Tabs.tsx'
import { Tag } from '#app/ui/Tag.tsx'
import { toast } from '#app/ui/toast.ts'
import { chainById } from '#core/chains/chains.ts'
import { openBrowser } from '#guard/browser/dappBrowser.ts'

import {
  type AppCategory,
  type AppEntry,
  MONAD_APPS,
  MONAD_APP_CATEGORIES,
  NEAR_APPS,
} from './appDirectory.ts'
import { useAppsT } from './texts.ts'

const TABS = [
  { id: 'monad', text: 'Monad' },
  { id: 'near', text: 'NEAR' },
] as const

/**
 * Keyed by an entry's `connect`; 'account' stands for entries that have none.
 */
const OPENING_NEAR = {
  'near-connect': 'apps.opening.nearConnect',
  'wallet-selector': 'apps.opening.walletSelector',
  account: 'apps.opening.nearAccount',
} as const

/**
 * In milliseconds.
 */
const TOAST_MS = 6000

export function MonadAppsPanel({ initialChain = 'monad', onClose }: PanelProps<'monadapps'>) {
  const t = useAppsT()
  const title = usePanelName()('monadapps')
  const panels = usePanels()
  // `initialChain` only sets the first tab; a later change of the prop has no effect while the
  // panel is mounted.
  const [chain, setChain] = useState(initialChain)
  const [filter, setFilter] = useState<AppCategory | 'all'>('all')
  const isMonad = chain === 'monad'
  const apps = isMonad ? MONAD_APPS : NEAR_APPS
  // Keeps the shared display order and drops categories without an app, so NEAR offers neither
  // 'perps' nor 'nft'.
  const categories = MONAD_APP_CATEGORIES.filter((id) => apps.some(({ category }) => category === id))

  // Chooses the sentence on connecting. The phone hint needs both the Monad tab and a 'connect'
  // panel; all else gets the general one.
  function how() {
    if (hasInAppBrowser()) return t('apps.howInApp')
    if (extensionRuntime()) return t('apps.howExtension')
    return t(isMonad && panels.has('connect') ? 'apps.howPhoneMonad' : 'apps.howElsewhere')
  }

  function open({ name, url, connect }: AppEntry) {
    // The chain id goes along only for Monad; a NEAR app is opened without one.
    openBrowser(url, isMonad ? chainById('monad')?.chainId : undefined)
    // No toast here, as the panel closes and the app takes its place.
    if (hasInAppBrowser()) return onClose()
    // Without either the site can't reach the wallet.
    if (isMonad && !extensionRuntime() && !panels.has('connect')) return
    // Used only for Monad. Without the extension, the check above has already made sure that a
    // 'connect' panel exists.
    const onMonad = extensionRuntime() ? 'apps.opening.extension' : 'apps.opening.wc'
    toast(t(isMonad ? onMonad : OPENING_NEAR[connect ?? 'account'], { name }), 'info', TOAST_MS)
  }

  return (
    <Panel label={title} onClose={onClose}>
      <PanelBar title={title} onClose={onClose} />
      <Tabs
        label={t('apps.network')}
        tabs={TABS}
        open={chain}
        onOpen={(id) => {
          setChain(id)
          // The old category may not exist in the other list: 'perps' kept on the NEAR tab would
          // show no app and no chosen filter.
          setFilter('all')
        }}
      >
        <p className="z-text">{joinSentences(t(isMonad ? 'apps.introMonad' : 'apps.introNear'), how())}</p>
        <Choices<typeof filter>
          label={t('apps.filter')}
          look="scroll"
          choices={[
            { id: 'all', text: t('apps.all') },
            ...categories.map((id) => ({ id, text: t(`apps.category.${id}`) })),
          ]}
          chosen={filter}
          onChoose={setFilter}
        />
        <Rows>
          {apps
            .filter(({ category }) => filter === 'all' || category === filter)
            .map((app) => (
              <AppRow key={app.name} app={app} onOpen={() => open(app)} />
            ))}
        </Rows>
      </Tabs>
      <Footer note={t('apps.footer')}>
        {isMonad && panels.has('connect') && (
          <BigButton variant="ghost" icon="link" onClick={() => panels.open('connect')}>
            {t('apps.connectWc')}
          </BigButton>
        )}
      </Footer>
    </Panel>
  )
}

/**
 * Shows one app and leaves opening it to the panel. The "in wallet" tag and its sentence appear
 * together or not at all.
 */
function AppRow({
  app: { name, blurb, nativeSupport, connect },
  onOpen,
}: {
  app: AppEntry
  onOpen: () => void
}) {
  const t = useAppsT()
  const panels = usePanels()
  // An entry may name a panel that isn't available here; then the wallet must not promise the
  // feature, so `native` stays undefined.
  const native = nativeSupport && panels.has(nativeSupport.panel) ? t(nativeSupport.text) : undefined
  return (
    <Row
      name={name}
      note={
        <>
          {native && <Tag tone="good">{t('apps.inWallet')}</Tag>}{' '}
          {connect === 'near-connect' && <Tag>{t('apps.listsZelvar')}</Tag>} {joinSentences(t(blurb), native)}
        </>
      }
      wholeNote
      value={<Icon name="external" small />}
      onClick={onOpen}
    />
  )
}
