import type { ReactNode } from 'react'

import { useCommonT } from '#app/i18n/common.ts'

import { copyText } from './copyText.ts'
import { Icon } from './Icon.tsx'
import { usePartsT } from './partTexts.ts'
import { useCopied } from './useCopied.ts'

/** A named value, whole, and the key that copies it: a deposit address, a memo, an order number. Stands in `Rows`. */
export function CopyRow({
  label,
  value,
  code = false,
  children,
  copy = copyText,
  copyLabel,
  beside,
}: {
  label: string
  value: string
  /** Monospace: addresses, hashes, memos. */
  code?: boolean
  /** Shown in place of the value. */
  children?: ReactNode
  /** `copySecretText` for a secret. */
  copy?: (value: string) => Promise<boolean>
  copyLabel?: string | undefined
  /** Before the key; laid out by `secretRows.css`. */
  beside?: ReactNode
}) {
  const t = usePartsT()
  const common = useCommonT()
  const { copied, press } = useCopied(() => copy(value))
  return (
    <div className="z-copy">
      <p className="z-note">{label}</p>
      {/* A browser that translates the page would keep the first value in it, and the key copies the present one. */}
      <div className={code ? 'z-copy__value z-mono' : 'z-copy__value'} translate="no">
        {children ?? value}
      </div>
      {beside && <div className="z-copy__beside">{beside}</div>}
      <button type="button" aria-label={copyLabel ?? t('copy', { label })} onClick={press}>
        <Icon name={copied ? 'check' : 'copy'} small />
        <span>{common('act.copy')}</span>
      </button>
    </div>
  )
}
