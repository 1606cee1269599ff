/** For developers: people see one result word. */
export class MeshError extends Error {
  override readonly name = 'MeshError'
  readonly code: string

  constructor(code: string, message: string) {
    super(message)
    this.code = code
  }
}
