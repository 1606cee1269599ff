import { UserError } from '#lib/UserError.ts'
import type { RefusalCode } from '#orders/unattendedModes.ts'

/** A check said no, as opposed to something failing: trying again at once wouldn't help. */
export class AutopilotRefusal extends UserError<RefusalCode> {
  override readonly name = 'AutopilotRefusal'
  /** The index of the refused call in its batch. */
  readonly index: number | undefined

  constructor(message: string, { index, code }: { index?: number; code?: RefusalCode } = {}) {
    super(message, { code })
    this.index = index
  }
}
