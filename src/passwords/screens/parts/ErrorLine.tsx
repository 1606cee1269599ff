/*
 * Shows an error text as a bad notice, and nothing at all for undefined or an empty text.
 */
import { Notice } from '#app/ui/Notice.tsx'

export const ErrorLine = ({ error }: { error: string | undefined }) =>
  error ? <Notice tone="bad">{error}</Notice> : null
