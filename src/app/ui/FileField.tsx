import { useRef } from 'react'

import { useCommonT } from '#app/i18n/common.ts'

import { Button } from './Button.tsx'
import { Field, type FieldProps } from './Field.tsx'
import { IconButton } from './IconButton.tsx'

/** One file from the device. `choose` stands on its button until there is one. */
export function FileField({
  file,
  onChange,
  accept,
  choose,
  ...field
}: FieldProps & {
  file: File | undefined
  onChange: (file: File | undefined) => void
  accept: string
  choose: string
}) {
  const common = useCommonT()
  const input = useRef<HTMLInputElement>(null)
  return (
    <Field {...field}>
      {(link) => (
        <div className="z-row-and-key">
          <input
            {...link}
            ref={input}
            type="file"
            accept={accept}
            hidden
            onChange={({ target }) => {
              onChange(target.files?.[0] ?? file)
              // Otherwise the same file can't be picked again after it was removed.
              target.value = ''
            }}
          />
          <Button intent="ghost" icon="upload" onClick={() => input.current?.click()}>
            {file ? <span className="z-name">{file.name}</span> : choose}
          </Button>
          {file && (
            <IconButton icon="close" label={common('act.remove')} onClick={() => onChange(undefined)} />
          )}
        </div>
      )}
    </Field>
  )
}
