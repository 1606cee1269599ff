import type { ReactNode } from 'react'

import { renderRichText } from '#app/i18n/renderRichText.tsx'

/** A translated sentence with its `<b>` spans. */
export const bold = (text: string): ReactNode => renderRichText(text, { b: (inner) => <b>{inner}</b> })
