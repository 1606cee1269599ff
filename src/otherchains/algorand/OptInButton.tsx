import { BigButton } from '#app/ui/BigButton.tsx'
import { useAction } from '#app/ui/flow/useAction.ts'
import { Notice } from '#app/ui/Notice.tsx'
import { optInAlgorandAsset } from '#chains/algorand/algorandSend.ts'
import { keyring } from '#keyring/client/keyring.ts'
import type { OnProgress } from '#lib/outcome.ts'

import type { AlgorandOwner } from './AlgorandOwner.ts'
import { useRefreshAlgorand } from './algorandQueries.ts'
import type { AlgoToken } from './algoToken.ts'
import { useAlgorandT } from './texts.ts'

export function OptInButton({ account, accountType, token }: AlgorandOwner & { token: AlgoToken }) {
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
  return (
    <div className="z-group">
      <BigButton
        variant="ghost"
        busy={action.busy}
        disabled={action.blocked}
        onClick={() => action.run(optIn)}
      >
        {t(action.busy ? 'optingIn' : 'optIn', { symbol })}
      </BigButton>
      <p className="z-note">{t('optInSub', { symbol })}</p>
      {action.problem && (
        <Notice tone={action.ending?.is === 'unsure' ? 'wait' : 'bad'}>{action.problem}</Notice>
      )}
    </div>
  )
}
