import { Field, type FieldProps } from './Field.tsx'

/** A field for several lines: a message, a list of addresses. It grows with its text. */
export function TextArea({
  value,
  onChange,
  placeholder,
  rows = 3,
  maxLength,
  code = false,
  verbatim = code,
  ...field
}: FieldProps & {
  value: string
  onChange: (text: string) => void
  placeholder?: string
  rows?: number
  maxLength?: number
  code?: boolean
  /** No corrections, and no spell checker, which may send the text away. */
  verbatim?: boolean
}) {
  return (
    <Field {...field}>
      {(link) => (
        <div className="z-input">
          <textarea
            {...link}
            className={code ? 'z-mono' : undefined}
            {...(verbatim && { autoCapitalize: 'none', autoCorrect: 'off', spellCheck: false })}
            rows={rows}
            maxLength={maxLength}
            value={value}
            placeholder={placeholder}
            onChange={(event) => onChange(event.target.value)}
          />
        </div>
      )}
    </Field>
  )
}
