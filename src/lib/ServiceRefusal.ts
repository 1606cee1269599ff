/**
 * A service said no, and its reason may help the person. `humanizeError` classifies the reason like any outside text;
 * where no rule fits, it is quoted as that service's words.
 */
export class ServiceRefusal extends Error {
  override readonly name = 'ServiceRefusal'
  /** Our name for it, such as "Relay": never taken from its answer. */
  readonly service: string

  constructor(service: string, reason: string, options?: ErrorOptions) {
    super(reason, options)
    this.service = service
  }
}
