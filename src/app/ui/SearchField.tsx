import { IconButton } from './IconButton.tsx'
import { useUiT } from './texts.ts'
import { TextField } from './TextField.tsx'
import type { Purpose } from './useTyped.ts'

/** What to look for. `label` names it for screen readers and stands in the empty field. */
export function SearchField({
  label,
  value,
  onChange,
  onEnter,
  autoFocus,
  purpose = 'search',
}: {
  label: string
  value: string
  onChange: (text: string) => void
  onEnter?: () => void
  autoFocus?: boolean
  /** "text" where it looks only through what is on the device already. */
  purpose?: Purpose
}) {
  const t = useUiT()
  return (
    <TextField
      label={label}
      hideLabel
      placeholder={label}
      icon="search"
      type="text"
      inputMode="search"
      verbatim
      purpose={purpose}
      value={value}
      onChange={onChange}
      onEnter={onEnter}
      {...(autoFocus && { autoFocus })}
      after={(shown, write) => {
        const clear = () => {
          // The button goes with the text, and something else is typed next.
          document.activeElement?.closest('.z-input')?.querySelector('input')?.focus()
          write('')
        }
        return shown && <IconButton icon="close" label={t('ui.clear')} onClick={clear} />
      }}
    />
  )
}
