import { mailerOf } from '#messaging/mailerOf.ts'

import { startStealthSync } from './startStealthSync.ts'

export const runStealthSync = ({ account }: { account: { id: string } }): (() => void) =>
  startStealthSync(mailerOf(account))
