/*
 * Catches what its children throw while rendering and shows a replacement in their place. The
 * boundary keeps the error in its state and chooses by it: code that didn't load goes to
 * `MissingCode`, which first asks whether the host answers, and anything else goes straight to
 * `Failed`. `Failed` words the case by `why`, as part of a screen or as a whole panel. Clearing
 * the boundary's state renders the children again, and both "Back" without an `onBack` and a host
 * that returns lead to that.
 */
import { Component, type ErrorInfo, type ReactNode, useEffect, useState } from 'react'

import { useCommonT } from '#app/i18n/common.ts'
import { useLocaleStore } from '#app/i18n/defineDictionary.ts'
import { poll } from '#lib/poll.ts'

import { BigButton } from './BigButton.tsx'
import { Button } from './Button.tsx'
import { ComingPanel } from './ComingPanel.tsx'
import { Footer } from './Footer.tsx'
import { hostAnswers } from './hostAnswers.ts'
import { isChunkLoadError } from './isChunkLoadError.ts'
import { Moon } from './Moon.tsx'
import { Pane } from './Pane.tsx'
import { Panel } from './Panel.tsx'
import { reloadFresh } from './reloadFresh.ts'
import { useUiT } from './texts.ts'
import { Title } from './Title.tsx'
import { useLatestCallback } from './useLatestCallback.ts'

interface Props {
  /** The English name of the screen or section. */
  label?: string
  /** For a part of a screen: the rest keeps working around it. */
  inline?: boolean
  /** Where "Back" leads. Without it the screen is tried again. */
  onBack?: () => void
  children: ReactNode
}

/** Wraps every lazily loaded screen: what fails, fails alone. */
export class PanelErrorBoundary extends Component<Props, { failed: boolean; error?: unknown }> {
  override state: { failed: boolean; error?: unknown } = { failed: false }

  static getDerivedStateFromError(error: unknown) {
    return { failed: true, error }
  }

  override componentDidCatch(error: unknown, info: ErrorInfo) {
    console.error('[zelvar] panel failed to load', error, info.componentStack)
  }

  override render() {
    if (!this.state.failed) return this.props.children
    const again = () => this.setState({ failed: false, error: undefined })
    // With an `onBack` of its own, "Back" leaves the boundary in its failed state, and taking it
    // off the screen is up to the caller.
    const { label, inline = false, onBack = again } = this.props
    const { error } = this.state
    const failure = { label, inline, error, onBack }
    return isChunkLoadError(error) ? (
      <MissingCode {...failure} onAgain={again} />
    ) : (
      <Failed {...failure} why="broken" />
    )
  }
}

interface Failure {
  label: string | undefined
  inline: boolean
  error: unknown
  onBack: () => void
}

const ASK_AGAIN_MS = 3000

/** Either the host has a newer version with other files, or it can't be reached. Then the screen opens once it can. */
function MissingCode({ onAgain, ...failure }: Failure & { onAgain: () => void }) {
  // Stays `undefined` until the host was asked once, so that neither reason is claimed too early.
  const [isReached, setReached] = useState<boolean>()
  // `again` is a new function at each render of the boundary. As a direct dependency of the effect
  // it would restart the poll and lose `wasAway`.
  const openAgain = useLatestCallback(onAgain)
  useEffect(() => {
    // Tells a host that came back from one that was there all along. Away at first and there 3
    // seconds later: the screen is tried again. There at the first question: the files themselves
    // are missing, another try wouldn't help, and a reload is offered.
    let wasAway = false
    return poll(
      async (signal) => {
        const answers = await hostAnswers()
        // An answer that arrives after the poll was stopped must neither set state nor open the
        // screen.
        if (signal.aborted) return undefined
        if (answers && wasAway) openAgain()
        else setReached(answers)
        wasAway = !answers
        // `undefined` keeps the poll going while the host is away.
        return answers ? 'done' : undefined
      },
      { everyMs: ASK_AGAIN_MS },
    )
  }, [openAgain])
  // A section leaves its place empty during the first question, while a whole screen shows a panel
  // that can already be closed.
  if (isReached === undefined) return failure.inline ? null : <ComingPanel onClose={failure.onBack} />
  return <Failed {...failure} why={isReached ? 'stale' : 'away'} />
}

function Failed({ label, inline, error, onBack, why }: Failure & { why: 'broken' | 'stale' | 'away' }) {
  const t = useUiT()
  const common = useCommonT()
  // Called before the early returns, as hooks must run in the same order at each render.
  const name = useName(label, inline ? 'chunk.section' : 'chunk.screen')
  const reload = () => void reloadFresh()
  if (inline) {
    // Home has several sections, and none is worth a box while nothing can be done.
    if (why === 'away') return <p className="z-note">{t('chunk.sectionLater', { label: name })}</p>
    return (
      <Pane>
        <h2 className="z-head">
          {why === 'stale' ? t('chunk.updated') : t('chunk.didntLoad', { label: name })}
        </h2>
        <p className="z-note">{t('chunk.reloadPicks')}</p>
        <Button intent="ghost" icon="refresh" onClick={reload}>
          {t('chunk.reload')}
        </Button>
      </Pane>
    )
  }
  // The arrays are inferred as `string[]`, and the cast says that both entries are there.
  const [title, text] = {
    broken: [t('chunk.didntOpen'), t('chunk.failedBody', { label: name })],
    stale: [t('chunk.updated'), t('chunk.staleBody')],
    away: [t('chunk.away'), t('chunk.opensLater')],
  }[why] as [string, string]
  return (
    <Panel label={title} onClose={onBack}>
      <div className="z-outcome">
        <Moon phase={why === 'stale' ? 'full' : 'new'} />
        <Title text={text}>{title}</Title>
      </div>
      {why === 'broken' && (
        <p className="z-note z-mono">
          {(error instanceof Error ? error.message : String(error)).slice(0, 200)}
        </p>
      )}
      <Footer>
        {why !== 'away' && <BigButton onClick={reload}>{t('chunk.reload')}</BigButton>}
        <BigButton variant="plain" onClick={onBack}>
          {common('act.back')}
        </BigButton>
      </Footer>
    </Panel>
  )
}

/** Labels are English, so another language names the part in general words. */
function useName(label: string | undefined, otherwise: 'chunk.section' | 'chunk.screen'): string {
  const t = useUiT()
  const english = useLocaleStore((state) => state.locale === 'en')
  return english && label ? label : t(otherwise)
}
