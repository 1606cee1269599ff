/** A sentence by its key in the dictionary of the session, with what fills its slots. */
export interface Said {
  readonly code: string
  readonly slots?: Readonly<Record<string, string | number | Said>>
}

/** A failure that the person may read. The message is for logs and never shown. */
export class KovraFault extends Error implements Said {
  override readonly name: string = 'KovraFault'
  readonly code: string
  readonly slots: Said['slots'] & {}

  constructor(code: string, message: string, slots: Said['slots'] & {} = {}, options?: ErrorOptions) {
    super(message, options)
    this.code = code
    this.slots = slots
  }
}
