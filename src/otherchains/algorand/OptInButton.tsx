import { BigButton } from '#app/ui/BigButton.tsx'
import { useAction } from '#app/ui/flow/useAction.ts'
import { Notice } from '#app/ui/Notice.tsx'
import {
  type AlgorandAccount,
  ALGORAND_ASA_MIN_BALANCE,
  algorandSpendable,
} from '#chains/algorand/algorandAccount.ts'
import { optInAlgorandAsset } from '#chains/algorand/algorandSend.ts'
import { coinSendT } from '#chains/sending/texts.ts'
import { keyring } from '#keyring/client/keyring.ts'
import type { OnProgress } from '#lib/outcome.ts'

import type { AlgorandOwner } from './AlgorandOwner.ts'
import { useRefreshAlgorand } from './algorandQueries.ts'
import type { AlgoToken } from './algoToken.ts'
import { useAlgorandT } from './texts.ts'

interface OptInButtonProps extends AlgorandOwner {
  token: AlgoToken
  own: AlgorandAccount
}

export function OptInButton({ account, accountType, token, own }: OptInButtonProps) {
  const t = useAlgorandT()
  const action = useAction<unknown>({ onDone: useRefreshAlgorand() })
  const optIn = async (onProgress: OnProgress) => {
    const outcome = await optInAlgorandAsset(
      { account, keyring },
      { assetId: token.id, accountType },
      { onProgress },
    )
    return outcome ?? { is: 'done' }
  }
  const { symbol } = token
  // The network fee comes on top, so exactly the minimum is too little as well.
  const isShort = algorandSpendable(own, 0n) <= ALGORAND_ASA_MIN_BALANCE
  return (
    <div className="z-group">
      <BigButton
        variant="ghost"
        busy={action.busy}
        disabled={action.blocked || isShort}
        onClick={() => action.run(optIn)}
      >
        {t(action.busy ? 'optingIn' : 'optIn', { symbol })}
      </BigButton>
      <p className="z-note">{isShort ? coinSendT('algorand.optInFunds') : t('optInSub', { symbol })}</p>
      {action.problem && (
        <Notice tone={action.ending?.is === 'unsure' ? 'wait' : 'bad'}>{action.problem}</Notice>
      )}
    </div>
  )
}
