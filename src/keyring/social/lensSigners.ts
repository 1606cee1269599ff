import { checkLensAction } from '#core/social/lens/checkLensAction.ts'
import { checkLensSignIn } from '#core/social/lens/checkLensSignIn.ts'
import { lensDeployment } from '#core/social/lens/lensDeployment.ts'
import type { Signer } from '#keyring/worker/context.ts'

import { personaAccount, signAs } from './personaAccount.ts'

export const signLensLogin: Signer<'signLensLogin'> = (context, accountId, persona, chainId, text) => {
  const deployment = lensDeployment(chainId)
  return personaAccount(context, accountId, persona, (signer) => {
    checkLensSignIn(text, { signer: signer.address(), deployment, now: Date.now() })
    return signer.signText(text)
  })
}

export const signLensTx: Signer<'signLensTx'> = (context, accountId, persona, request) =>
  signAs(context, accountId, persona, checkLensAction(request, lensDeployment(request?.chainId)))
