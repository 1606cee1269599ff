import { UserError } from '#lib/UserError.ts'

/** A check said no, as opposed to something failing: trying again wouldn't help. */
export class AutopilotRefusal extends UserError {
  override readonly name = 'AutopilotRefusal'
  /** Of the refused call in its batch. */
  readonly index: number | undefined

  constructor(message: string, index?: number) {
    super(message)
    this.index = index
  }
}
