import { useState } from 'react'

import { hasWebGpu, isLowMemoryDevice } from '#agent/backend/local/device.ts'
import { LOCAL_MODELS, localModelName } from '#agent/backend/local/localModels.ts'
import { isModelLoadable } from '#agent/backend/local/modelPins.ts'
import { renderRichText } from '#app/i18n/renderRichText.tsx'
import { useSettingsStore } from '#app/settings/settings.ts'
import { BigButton } from '#app/ui/BigButton.tsx'
import { Button } from '#app/ui/Button.tsx'
import { Check } from '#app/ui/Check.tsx'
import { Footer } from '#app/ui/Footer.tsx'
import { Notice } from '#app/ui/Notice.tsx'
import { Progress } from '#app/ui/Progress.tsx'
import { Row } from '#app/ui/Row.tsx'
import { Rows } from '#app/ui/Rows.tsx'
import { Section } from '#app/ui/Section.tsx'
import { Title } from '#app/ui/Title.tsx'

import { CloudForm } from './CloudForm.tsx'
import { LocalModelRows } from './LocalModelRows.tsx'
import { type AgentModelChoice, storedChoice, storedCloudChoice } from './modelChoice.ts'
import { ModelStorePanel } from './ModelStorePanel.tsx'
import { usePickerT } from './texts.ts'
import type { ModelLoad } from './useModelLoad.ts'

/** The agent's first screen. Nothing is downloaded before its button is pressed. */
export function ModelPicker({
  models: { state, load, releaseHolds },
  onOpenReceipts,
  onOpenLite,
}: {
  models: ModelLoad
  onOpenReceipts: (() => void) | undefined
  onOpenLite: (() => void) | undefined
}) {
  const t = usePickerT()
  const agent = useSettingsStore((settings) => settings.agent)
  const [picked, setChoice] = useState<AgentModelChoice>()
  const [freeFirst, setFreeFirst] = useState(isLowMemoryDevice)
  const choice = picked ?? storedChoice(agent)
  const stored = storedCloudChoice(agent)
  const isLocal = choice.kind === 'local'
  const size = isLocal && LOCAL_MODELS.find(({ id }) => id === choice.model)?.size
  const canLoad = isLocal ? isModelLoadable(choice.model) : choice.key !== '' && choice.model !== ''
  const failure = state.at === 'choosing' ? state.failure : undefined
  return (
    <div className="agent-picker">
      <header className="z-bar">
        <Title text={size ? t('tab.pick.lead', { size }) : t('tab.pick.leadCloud')}>
          {t('tab.pick.title')}
        </Title>
        {onOpenReceipts && (
          <Button intent="ghost" icon="file" onClick={onOpenReceipts}>
            {t('tab.receipts')}
          </Button>
        )}
      </header>
      <fieldset disabled={state.at === 'loading'}>
        <Section title={t('tab.pick.onDevice')}>
          {!hasWebGpu() && isLocal && <Notice icon="info">{t('tab.pick.noWebgpu')}</Notice>}
          <LocalModelRows
            chosen={isLocal ? choice.model : undefined}
            onChoose={(model) => setChoice({ kind: 'local', model })}
          />
          {/* A load that failed may have left or removed a file. */}
          <ModelStorePanel key={failure?.status} onCleared={releaseHolds} />
        </Section>
        <Section title={t('tab.pick.cloud')}>
          <CloudForm
            value={isLocal ? stored : choice}
            stored={stored}
            chosen={!isLocal}
            onChange={setChoice}
          />
        </Section>
      </fieldset>
      {state.at === 'choosing' && isLocal && (
        <Check checked={freeFirst} onChange={setFreeFirst}>
          {renderRichText(t('tab.pick.freeFirst'), { b: (words) => <b>{words}</b> })}
        </Check>
      )}
      {onOpenLite && state.at === 'choosing' && (
        <Rows>
          <Row
            icon="device"
            name={t('tab.pick.lite')}
            note={t('tab.pick.liteNote')}
            go
            onClick={onOpenLite}
          />
        </Rows>
      )}
      <Footer stays>
        {failure && <Notice tone="bad">{failure.status}</Notice>}
        {failure?.detail && <p className="z-note z-mono">{failure.detail}</p>}

        {state.at === 'loading' && isLocal ? (
          <>
            <p className="z-text">{state.text || t('tab.load.downloading')}</p>
            <Progress percent={state.fraction * 100} label={t('tab.load.downloading')} />
          </>
        ) : (
          <BigButton
            disabled={!canLoad}
            busy={state.at === 'loading'}
            onClick={() => void load(choice, freeFirst)}
          >
            {isLocal
              ? t('tab.pick.loadLocal', { model: localModelName(choice.model) ?? t('tab.thatModel') })
              : t('tab.pick.useCloud')}
          </BigButton>
        )}
      </Footer>
    </div>
  )
}
