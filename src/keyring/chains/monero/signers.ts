import type { Signer } from '#keyring/worker/context.ts'

export { getMoneroViewCredentials, revealMoneroKeys } from './moneroCredentials.ts'

export const sendMonero: Signer<'sendMonero'> = () => {
  throw new Error('This version of ZELVAR cannot do that.')
}
