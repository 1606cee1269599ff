import { humanizeError } from '#app/i18n/humanizeError.ts'

import { uiT } from './texts.ts'
import { toast } from './toast.ts'

/** For a setting that shows by itself what became of a change. Never rejects: the person hears why it goes back. */
export const tellIfUnsaved = (saving: Promise<unknown>): Promise<void> =>
  saving.then(() => undefined, tellUnsaved)

export const tellUnsaved = (error: unknown): void =>
  toast(humanizeError(error, uiT('ui.unsaved')), 'alert', 6000)
