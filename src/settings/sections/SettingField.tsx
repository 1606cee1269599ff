import { type ReactNode, useEffect, useState } from 'react'

import type { Settings } from '#app/settings/settings.ts'
import { TextField } from '#app/ui/TextField.tsx'
import { useLatestCallback } from '#app/ui/useLatestCallback.ts'
import { useSetting } from '#app/ui/useSetting.ts'

type Texts = {
  [Field in keyof Settings]: Settings[Field] extends string ? Field : never
}[keyof Settings]

/** A typed setting. It is kept when the person leaves the field, never while they type. */
export function SettingField<Field extends Texts>({
  field,
  keep,
  ...look
}: {
  field: Field
  /** What the typed text, without spaces around it, comes to. */
  keep: (text: string) => Settings[Field]
  label: string
  placeholder?: string
  note?: ReactNode
}) {
  const [stored, save] = useSetting(field)
  const [typed, setTyped] = useState<string>()
  const leave = useLatestCallback(() => {
    if (typed !== undefined) void save(keep(typed.trim())).then(() => setTyped(undefined))
  })
  // A screen that is closed in the middle of a word is left too.
  useEffect(() => leave, [leave])
  return <TextField code {...look} value={typed ?? stored} onChange={setTyped} onLeave={leave} />
}

/** For keys: an empty field forgets the key. */
export const asTyped = (text: string): string => text
