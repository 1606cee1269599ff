import { isLowMemoryDevice } from '#agent/backend/local/device.ts'
import {
  HALVORN,
  isModelRunnable,
  type LocalModel,
  visibleLocalModels,
} from '#agent/backend/local/localModels.ts'
import { isModelPinned } from '#agent/backend/local/modelPins.ts'
import { RadioRows } from '#app/ui/RadioRows.tsx'

import { usePickerT } from './texts.ts'

export function LocalModelRows({
  chosen,
  onChoose,
}: {
  chosen: string | undefined
  onChoose: (id: string) => void
}) {
  const t = usePickerT()
  const isTight = isLowMemoryDevice()
  const tagsOf = ({ id, size, mobile, runtime }: LocalModel) => [
    `~${size}, ${runtime.toUpperCase()}`,
    t(mobile ? 'tab.pick.runsOnPhones' : 'tab.pick.desktop'),
    isTight && runtime === 'cpu' && t('tab.pick.needsMemory'),
    isTight && id === HALVORN && t('tab.pick.recommended'),
    !isModelRunnable(id) && t('tab.pick.needsWebgpu'),
  ]
  // A hidden preset shows once a step down has made it the choice.
  const rows = visibleLocalModels()
    .filter(({ id, hidden }) => isModelPinned(id) && (!hidden || id === chosen))
    .map((preset) => {
      const note = (
        <>
          {t(`tab.trait.${preset.trait}`)}
          <br />
          {tagsOf(preset).filter(Boolean).join(' · ')}
        </>
      )
      return { id: preset.id, name: preset.label, note, disabled: !isModelRunnable(preset.id) }
    })
  if (rows.length === 0) return <p className="z-note">{t('tab.pick.unpinned')}</p>
  return <RadioRows label={t('tab.pick.onDevice')} rows={rows} chosen={chosen} onChoose={onChoose} />
}
