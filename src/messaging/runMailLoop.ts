import { mailerOf } from './mailerOf.ts'
import { startMailLoop } from './mailLoop.ts'

export const runMailLoop = ({ account }: { account: { id: string } }): (() => void) =>
  startMailLoop(mailerOf(account))
