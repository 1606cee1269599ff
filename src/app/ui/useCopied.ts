import { useEffect, useState } from 'react'

const SHOWN_MS = 1200

/** True for a moment after `copy` has answered that something was copied. */
export function useCopied(copy: () => Promise<boolean>): { copied: boolean; press: () => void } {
  const [copied, setCopied] = useState(false)
  useEffect(() => {
    if (!copied) return
    const timer = setTimeout(() => setCopied(false), SHOWN_MS)
    return () => clearTimeout(timer)
  }, [copied])
  return { copied, press: () => void copy().then(setCopied) }
}
