import { type ReactNode, useState } from 'react'

import { DEFAULT_SERVICE_URLS } from '#app/settings/defaultSettings.ts'
import type { Settings } from '#app/settings/settings.ts'
import { TextField } from '#app/ui/TextField.tsx'
import { useSetting } from '#app/ui/useSetting.ts'
import { readServerUrl } from '#core/chains/secureUrl.ts'
import { useSettingsT } from '#settings/texts.ts'

type Texts = {
  [Field in keyof Settings]: Settings[Field] extends string ? Field : never
}[keyof Settings]

interface SettingFieldProps<Field extends Texts> {
  field: Field
  /** What the typed text, without spaces around it, comes to. Nothing where it can't be kept. */
  keep: (text: string) => Settings[Field] | undefined
  /** Says so then. */
  fault?: string
  label: string
  placeholder?: string
  note?: ReactNode
}

/** A typed setting. It is kept when the person leaves the field, never while they type. */
export function SettingField<Field extends Texts>({ field, keep, fault, ...look }: SettingFieldProps<Field>) {
  const [stored, save] = useSetting(field)
  const [typed, setTyped] = useState<string>()
  const [isRefused, setRefused] = useState(false)
  const leave = () => {
    if (typed === undefined) return
    const kept = keep(typed.trim())
    if (kept === undefined) return setRefused(true)
    void save(kept).then(() => setTyped(undefined))
  }
  return (
    <TextField
      code
      {...look}
      error={isRefused && fault}
      value={typed ?? stored}
      onChange={(text) => {
        setRefused(false)
        setTyped(text)
      }}
      onLeave={leave}
    />
  )
}

/** For keys: an empty field forgets the key. */
export const asTyped = (text: string): string => text

/** For the address of a server: an empty field means ZELVAR's own. */
export function ServerField({
  field,
  ...look
}: Omit<SettingFieldProps<keyof typeof DEFAULT_SERVICE_URLS>, 'keep' | 'fault'>) {
  const t = useSettingsT()
  const keep = (text: string) => (text === '' ? DEFAULT_SERVICE_URLS[field] : readServerUrl(text))
  return <SettingField {...look} field={field} keep={keep} fault={t('server.noAddress')} />
}
