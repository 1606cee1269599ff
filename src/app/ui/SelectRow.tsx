import { Icon } from './Icon.tsx'
import type { IconName } from './icons.ts'
import { RowMark } from './RowMark.tsx'

/** A setting with a few named values, of which the row shows the present one. A press opens the device's own list. */
export function SelectRow<Id extends string | number>({
  label,
  note,
  icon,
  bare,
  options,
  chosen,
  onChoose,
}: {
  label: string
  note?: string
  icon?: IconName
  bare?: boolean
  options: readonly { id: Id; text: string }[]
  chosen: Id
  onChoose: (id: Id) => void
}) {
  return (
    <label className="z-row z-row--select">
      <RowMark icon={icon} bare={bare} />
      <span className="z-row__a">
        <span className="z-name">{label}</span>
        {note && <span className="z-note">{note}</span>}
      </span>
      <span className="z-go z-go--quiet" aria-hidden="true">
        {options.find(({ id }) => id === chosen)?.text}
        <Icon name="go" small />
      </span>
      <select
        aria-label={label}
        value={options.findIndex(({ id }) => id === chosen)}
        onChange={(event) => {
          const option = options[Number(event.target.value)]
          if (option) onChoose(option.id)
        }}
      >
        {options.map(({ id, text }, at) => (
          <option key={id} value={at}>
            {text}
          </option>
        ))}
      </select>
    </label>
  )
}
