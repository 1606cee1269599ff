import { useId, useState } from 'react'

import {
  CLOUD_PROVIDERS,
  type CloudModel,
  cloudModelFor,
  cloudProviderById,
} from '#agent/backend/cloud/cloudProviders.ts'
import { listCloudModels } from '#agent/backend/cloud/listCloudModels.ts'
import { joinSentences } from '#app/i18n/joinSentences.ts'
import { renderRichText } from '#app/i18n/renderRichText.tsx'
import { Rows } from '#app/ui/Rows.tsx'
import { SecretInput } from '#app/ui/SecretInput.tsx'
import { SelectRow } from '#app/ui/SelectRow.tsx'
import { TextField } from '#app/ui/TextField.tsx'

import type { CloudChoice } from './modelChoice.ts'
import { usePickerT } from './texts.ts'

const PROVIDERS = CLOUD_PROVIDERS.map(({ id, label }) => ({ id, text: label.replace(/ —.*| \(.*/, '') }))
const WITH_NOTE = ['openrouter', 'anthropic', 'xai'] as const

export function CloudForm({
  value,
  stored,
  chosen,
  onChange,
}: {
  value: CloudChoice
  stored: CloudChoice
  chosen: boolean
  onChange: (choice: CloudChoice) => void
}) {
  const t = usePickerT()
  const listId = useId()
  const [listed, setListed] = useState<Record<string, readonly CloudModel[]>>({})
  const { id, models, keyUrl } = cloudProviderById(value.providerId) ?? CLOUD_PROVIDERS[0]
  const more = (listed[id] ?? []).filter((model) => !models.some((own) => own.id === model.id))
  const noted = WITH_NOTE.find((one) => one === id)
  const askForModels = async () => {
    if (listed[id]?.length) return
    const found = await listCloudModels(id)
    setListed((known) => ({ ...known, [id]: found }))
  }
  // A key stays behind with its provider: no other one may be sent it.
  const chooseProvider = (providerId: string) =>
    onChange({
      kind: 'cloud',
      providerId,
      model: cloudModelFor(providerId),
      key: providerId === stored.providerId ? stored.key : '',
    })
  const link = (words: string) => (
    <a href={keyUrl} target="_blank" rel="noreferrer">
      {words}
    </a>
  )
  return (
    <div className="z-stack agent-cloud" data-chosen={chosen || undefined}>
      <Rows>
        <SelectRow label={t('tab.pick.provider')} options={PROVIDERS} chosen={id} onChoose={chooseProvider} />
      </Rows>
      <div onFocus={() => void askForModels()}>
        <TextField
          label={t('tab.pick.modelPlaceholder')}
          placeholder={t('tab.pick.modelPlaceholder')}
          hideLabel
          verbatim
          list={listId}
          value={value.model}
          onChange={(model) => onChange({ ...value, model: model.trim() })}
        />
      </div>
      <datalist id={listId}>
        {[...models, ...more].map((model) => (
          <option key={model.id} value={model.id} label={model.label} />
        ))}
      </datalist>
      <SecretInput
        placeholder={t('tab.pick.apiKey')}
        value={value.key}
        onChange={(key) => onChange({ ...value, key: key.trim() })}
      />
      <p className="z-note">
        {renderRichText(joinSentences(noted && t(`provider.note.${noted}`), t('tab.pick.keyNote')), { link })}
      </p>
    </div>
  )
}
