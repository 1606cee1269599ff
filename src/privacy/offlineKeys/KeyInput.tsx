/*
 * Takes a key by typing or by scanning and reports both through the same onChange, so the parent
 * owns the text and can't tell them apart. The scanner is mounted only while it is in use.
 */
import { useState } from 'react'

import { Button } from '#app/ui/Button.tsx'
import { QrScanner } from '#app/ui/scanner/QrScanner.tsx'
import { SecretInput } from '#app/ui/SecretInput.tsx'

import { useKeysT } from './texts.ts'

/**
 * Looks at the beginning alone, in either case: a wrong version or checksum passes here and is
 * left to the parser. It filters scanned texts, not typed ones.
 */
const isKeyText = (text: string) => /^(?:quillane|tavrisk)/i.test(text.trim())

export function KeyInput({
  value,
  onChange,
  placeholder,
  disabled = false,
  error,
  accept = isKeyText,
}: {
  value: string
  onChange: (text: string) => void
  /** How such a key begins: "quillane1-…". */
  placeholder: string
  disabled?: boolean
  error?: string | undefined
  /** Which scanned texts can be meant. */
  accept?: (text: string) => boolean
}) {
  const t = useKeysT()
  const [scanning, setScanning] = useState(false)
  return (
    <div className="z-stack">
      <SecretInput
        value={value}
        onChange={onChange}
        placeholder={placeholder}
        disabled={disabled}
        error={error}
        wrap="anywhere"
      />
      <Button intent="ghost" icon="scan" disabled={disabled} onClick={() => setScanning(true)}>
        {t('keys.scan')}
      </Button>
      {scanning && (
        <QrScanner
          title={t('keys.scanTitle')}
          fallback={t('keys.scanFallback')}
          accept={accept}
          onResult={(text) => {
            // The scanned text replaces whatever was in the field.
            onChange(text)
            setScanning(false)
          }}
          onClose={() => setScanning(false)}
        />
      )}
    </div>
  )
}
