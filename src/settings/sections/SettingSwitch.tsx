import type { Settings } from '#app/settings/settings.ts'
import type { IconName } from '#app/ui/icons.ts'
import { ToggleRow } from '#app/ui/ToggleRow.tsx'
import { useSetting } from '#app/ui/useSetting.ts'

type Switches = { [Field in keyof Settings]: Settings[Field] extends boolean ? Field : never }[keyof Settings]

export function SettingSwitch({
  field,
  ...words
}: {
  field: Switches
  label: string
  note: string
  icon: IconName
}) {
  const [on, save] = useSetting(field)
  return <ToggleRow bare {...words} on={on} onChange={(next) => void save(next)} />
}
