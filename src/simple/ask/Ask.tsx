import './ask.css'

import { useState } from 'react'

import { AgentTab } from '#agent/AgentTab.tsx'
import { canSpeak } from '#agent/chat/useReadAloud.ts'
import { Icon } from '#app/ui/Icon.tsx'
import { haptic } from '#app/ui/motion/haptic.ts'
import { PanelBar } from '#app/ui/PanelBar.tsx'
import { simpleKeys } from '#config/storageKeys/simple.ts'
import { readLocalFlag, writeLocalFlag } from '#lib/localFlag.ts'
import type { SheetProps } from '#simple/sheets/sheet.ts'

import { useAskT } from './texts.ts'
import { useDictation } from './useDictation.ts'

export function Ask({ bridge, close }: Pick<SheetProps, 'bridge' | 'close'>) {
  const t = useAskT()
  const { available, dictation, heard, start, stop } = useDictation()
  const [speak, setSpeak] = useState(() => readLocalFlag(simpleKeys.speak))
  const flip = () => {
    haptic('tap')
    writeLocalFlag(simpleKeys.speak, !speak)
    setSpeak(!speak)
  }
  return (
    <>
      <PanelBar
        title={t('ask.title')}
        note={t(available ? 'ask.sub' : 'ask.subTyped')}
        onClose={() => close()}
      >
        {canSpeak() && (
          <button
            className="z-chip"
            type="button"
            title={t('ask.readAloud')}
            aria-label={t('ask.readAloud')}
            aria-pressed={speak}
            onClick={flip}
          >
            <Icon name="speaker" small />
            {t(speak ? 'ask.on' : 'ask.off')}
          </button>
        )}
      </PanelBar>
      <div className="ask">
        {heard !== undefined && (
          <p className="ask-heard" role="status">
            <Icon name="mic" />
            {heard ? t('ask.listeningText', { text: heard }) : t('ask.listening')}
          </p>
        )}
        <AgentTab
          account={bridge.account}
          portfolio={bridge.portfolio}
          dictation={dictation}
          speakReplies={speak}
          microphone={available && <Microphone listening={heard !== undefined} start={start} stop={stop} />}
          proposeFromAgent={(action, meta) => close(() => bridge.proposeFromAgent(action, meta))}
        />
      </div>
    </>
  )
}

/** A pointer holds it; the keyboard switches it. */
function Microphone({ listening, start, stop }: { listening: boolean; start: () => void; stop: () => void }) {
  const t = useAskT()
  return (
    <button
      className="ask-mic"
      type="button"
      aria-label={t(listening ? 'ask.listeningAria' : 'ask.hold')}
      aria-pressed={listening}
      onPointerDown={(event) => {
        event.preventDefault()
        start()
      }}
      onPointerUp={stop}
      onPointerCancel={stop}
      onPointerLeave={stop}
      onKeyDown={(event) => {
        if (event.key !== ' ' && event.key !== 'Enter') return
        event.preventDefault()
        if (!event.repeat) (listening ? stop : start)()
      }}
    >
      <Icon name="mic" />
    </button>
  )
}
