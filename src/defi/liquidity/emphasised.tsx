import type { ReactNode } from 'react'

import { renderRichText } from '#app/i18n/renderRichText.tsx'

export const emphasised = (text: string): ReactNode => renderRichText(text, { b: (words) => <b>{words}</b> })
