import { appKeys } from '#config/storageKeys/app.ts'

/** A new version asks everybody to accept again. */
export const TERMS_VERSION = '2026-08-11'

export interface TermsAcceptance {
  readonly version: string
  /** ISO 8601. */
  readonly at: string
}

const RECORD = appKeys.termsAccepted

export function termsAccepted(version = TERMS_VERSION): boolean {
  return readTermsAcceptance()?.version === version
}

/** Where the browser refuses to store, the acceptance holds for this visit only. */
export function acceptTerms(version = TERMS_VERSION, now = new Date()): TermsAcceptance {
  const acceptance = { version, at: now.toISOString() }
  try {
    localStorage.setItem(RECORD, JSON.stringify(acceptance))
  } catch {
    // The person is let in all the same.
  }
  return acceptance
}

export function readTermsAcceptance(): TermsAcceptance | undefined {
  try {
    const stored: unknown = JSON.parse(localStorage.getItem(RECORD) ?? 'null')
    return isAcceptance(stored) ? { version: stored.version, at: stored.at } : undefined
  } catch {
    return undefined
  }
}

function isAcceptance(value: unknown): value is TermsAcceptance {
  if (typeof value !== 'object' || value === null) return false
  const { version, at } = value as Record<string, unknown>
  return typeof version === 'string' && version !== '' && typeof at === 'string' && at !== ''
}
