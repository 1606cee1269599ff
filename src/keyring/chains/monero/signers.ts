import type { Signer } from '#keyring/worker/context.ts'
import { UserError } from '#lib/UserError.ts'

export { getMoneroViewCredentials, revealMoneroKeys } from './moneroCredentials.ts'

export const sendMonero: Signer<'sendMonero'> = () => {
  throw new UserError('This version of ZELVAR cannot do that.')
}
