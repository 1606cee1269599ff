import { Component, type ErrorInfo, type ReactNode } from 'react'

import { useCommonT } from '#app/i18n/common.ts'
import { useLocaleStore } from '#app/i18n/defineDictionary.ts'

import { BigButton } from './BigButton.tsx'
import { Button } from './Button.tsx'
import { Footer } from './Footer.tsx'
import { isChunkLoadError } from './isChunkLoadError.ts'
import { Moon } from './Moon.tsx'
import { Pane } from './Pane.tsx'
import { Panel } from './Panel.tsx'
import { reloadFresh } from './reloadFresh.ts'
import { useUiT } from './texts.ts'
import { Title } from './Title.tsx'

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
    const { label, inline = false } = this.props
    const { error } = this.state
    if (inline) return <FailedSection label={label} stale={isChunkLoadError(error)} />
    const again = () => this.setState({ failed: false, error: undefined })
    return <FailedScreen label={label} error={error} onBack={this.props.onBack ?? again} />
  }
}

function FailedSection({ label, stale }: { label: string | undefined; stale: boolean }) {
  const t = useUiT()
  const name = useName(label, 'chunk.section')
  return (
    <Pane>
      <h2 className="z-head">{stale ? t('chunk.updated') : t('chunk.didntLoad', { label: name })}</h2>
      <p className="z-note">{t('chunk.reloadPicks')}</p>
      <Button intent="ghost" icon="refresh" onClick={() => void reloadFresh()}>
        {t('chunk.reload')}
      </Button>
    </Pane>
  )
}

function FailedScreen({
  label,
  error,
  onBack,
}: {
  label: string | undefined
  error: unknown
  onBack: () => void
}) {
  const t = useUiT()
  const common = useCommonT()
  const name = useName(label, 'chunk.screen')
  const stale = isChunkLoadError(error)
  const title = stale ? t('chunk.updated') : t('chunk.didntOpen')
  const said = (error instanceof Error ? error.message : String(error)).slice(0, 200)
  return (
    <Panel label={title} onClose={onBack}>
      <div className="z-outcome">
        <Moon phase={stale ? 'full' : 'new'} />
        <Title text={stale ? t('chunk.staleBody') : t('chunk.failedBody', { label: name })}>{title}</Title>
      </div>
      <p className="z-note z-mono">{said}</p>
      <Footer>
        <BigButton onClick={() => void reloadFresh()}>{t('chunk.reload')}</BigButton>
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
